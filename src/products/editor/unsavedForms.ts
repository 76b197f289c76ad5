import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { orderedStore } from '../../foundation/storage/orderedStore';
import { newReference } from '../../foundation/texts/reference';
import { ownerOfWork } from '../../foundation/session/session';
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

/** Nobody finds a colleague's entries on a shared phone. */
type Kept = UnsavedForm & { of: string };

const store = orderedStore<Kept>(
  '@kvr_unsaved_products_v1',
  (kept) => typeof kept?.of === 'string' && !!kept.form && !!kept.before,
);

/** Earlier versions kept one form for each product, under its person and its product together. */
const named = (kept: Kept): Kept =>
  kept.name ? kept : { ...kept, of: kept.of.split(':')[0]!, name: kept.of };

const attempt = (write: Promise<unknown>): Promise<void> =>
  write.then(
    () => {},
    (error: unknown) => console.warn('[products] Unsaved entries could not be kept:', error),
  );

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

/** What one opening of a product's form keeps for the case that the app is closed before it is saved. */
export function unsavedEntries(productId: number) {
  // By the time that there is something to keep, somebody else may have signed in.
  const owner = ownerOfWork();
  const name = newReference('form');
  /** What this form has typed, and what it goes on with: nothing else is its to remove. */
  const names = new Set([name]);
  function without(of: string, list: Kept[]): Kept[] {
    const others = list.filter((kept) => named(kept).of !== of || !names.has(named(kept).name));
    return others.length < list.length ? others : list;
  }

  return {
    name,

    async keep(entries: Omit<UnsavedForm, 'name' | 'at'>): Promise<void> {
      if (takenOver.has(name)) return;
      const of = await owner;
      const entry: Kept = { ...entries, of, name, at: clock.now() };
      await attempt(store.change((list) => [...without(of, list), entry]));
    },

    async forget(): Promise<void> {
      const of = await owner;
      await attempt(store.change((list) => without(of, list)));
    },

    /**
     * What was typed for the product and never reached the book, the oldest first: the app was closed, or a later
     * sending was refused.
     */
    async earlier(): Promise<UnsavedForm[]> {
      const of = await owner;
      const stored = await store.read().catch(() => []);
      const kept = without(of, stored.map(named)).filter(
        (one) => one.of === of && one.form.id === productId && !onTheirWay.has(one.name),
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
