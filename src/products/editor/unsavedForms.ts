import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { isRecord } from '../../foundation/records/rows';
import {
  keepNow,
  keepUnfinished,
  loadUnfinished,
  unfinishedUnder,
} from '../../foundation/storage/unfinished';
import { newReference } from '../../foundation/texts/reference';
import { ownerNow } from '../../foundation/session/owner';
import { editIn, type ProductEdit } from '../productEdit';
import { SAVE } from '../waitingChanges';
import type { ProductForm } from './productForm';
import { typedOver } from './typedOver';
import { clock } from '../../platform/clock';

export type UnsavedForm = ProductEdit & {
  /** Each opening of a form keeps its entries under a name of its own: none writes over another's. */
  name: string;
  at: number;
  /** Why the back office would not have it, where it has seen it. */
  refusal?: string;
  /** The refused save, which the next one replaces. */
  jobId?: string;
};

/** Under which the phone keeps them for their author. */
const FORM = 'product form ';

/** Saves on their way to the book, by the name of their form, which may be closed by then. */
export const onTheirWay = new Map<string, () => ProductEdit>();

/** A product as it will stand once the saves that are on their way have come through. */
export const withSavesUnderWay = (product: ProductForm): ProductForm =>
  [...onTheirWay.values()]
    .map((edit) => edit())
    .filter(({ form }) => form.id === product.id)
    .reduce((so, { form, before }) => typedOver(form, before, so), product);

/** Entries that a later opening goes on with. Their own form may be closed, and hears of a picture all the same. */
const takenOver = new Set<string>();

/** What the back office would not have, when it was sent later. */
function refusedEdit(job: OutboxJob): UnsavedForm[] {
  const edit = job.status === 'failed' && job.route === SAVE && editIn(job);
  return edit ? [{ ...edit, name: job.id, at: job.createdAt, refusal: job.lastError, jobId: job.id }] : [];
}

const isSound = ({ form, before }: Partial<UnsavedForm>): boolean => isRecord(form) && isRecord(before);

/** What one opening of a product's form keeps for the case that the app is closed before it is saved. */
export function unsavedEntries(productId: number) {
  // By the time that there is something to keep, somebody else may have signed in.
  const by = ownerNow();
  const name = newReference('form');
  /** What this form has typed, and what it goes on with: nothing else is its to remove. */
  const names = new Set([name]);

  async function replaceBy(entry?: UnsavedForm): Promise<void> {
    for (const one of names)
      keepUnfinished(FORM + one, one === name ? entry : undefined, { lasts: true, by });
    await keepNow();
  }

  return {
    name,

    async keep(entries: Omit<UnsavedForm, 'name' | 'at'>): Promise<void> {
      if (!takenOver.has(name)) await replaceBy({ ...entries, name, at: clock.now() });
    },

    forget: (): Promise<void> => replaceBy(),

    /**
     * What was typed for the product and never reached the book, the oldest first: the app was closed, or a later
     * sending was refused.
     */
    async earlier(): Promise<UnsavedForm[]> {
      await loadUnfinished().catch(() => {});
      const kept = unfinishedUnder<UnsavedForm>(FORM).filter(
        (one) =>
          isSound(one) && one.form.id === productId && !names.has(one.name) && !onTheirWay.has(one.name),
      );
      // Each new product is another one.
      if (kept.length) return productId ? kept : kept.slice(-1);
      const refused = (await outbox.list()).flatMap(refusedEdit);
      return refused.filter(({ form }) => form.id === productId).slice(-1);
    },

    /** From now on these belong to this form. */
    goOnWith(earlier: UnsavedForm[]): void {
      for (const one of earlier) {
        takenOver.add(one.name);
        names.add(one.name);
      }
    },
  };
}
