import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { isRecord } from '../../foundation/records/rows';
import { getDraftsByPrefix, loadDrafts, saveDraft } from '../../foundation/storage/drafts';
import { createUniqueId } from '../../foundation/texts/uniqueId';
import { workOwnerId } from '../../foundation/session/workOwner';
import { type ProductEdit, queuedProductEdit } from '../productEdit';
import { PRODUCT_SAVE_PATH } from '../waitingChanges';
import type { ProductForm } from './productForm';
import { mergeProductForm } from './mergeProductForm';
import { clock } from '../../platform/clock';

export type UnsavedForm = ProductEdit & {
  /** Unique for each opening of a form, so that stored entries do not overwrite each other. */
  name: string;
  at: number;
  /** The back office's reason, if it has refused the save. */
  refusal?: string;
  /** Id of the refused save in the queue. It is discarded when the form is saved again. */
  jobId?: string;
};

/** Prefix of the keys under which unsaved forms are stored. */
const KEY_PREFIX = 'product form ';

/** Running saves by the name of their form. They go on when the form is closed. */
export const runningProductSaves = new Map<string, () => ProductEdit>();

/** The product as it will be after the running saves. */
export const withRunningSaves = (product: ProductForm): ProductForm =>
  [...runningProductSaves.values()]
    .map((edit) => edit())
    .filter(({ form }) => form.id === product.id)
    .reduce((so, { form, before }) => mergeProductForm(form, before, so), product);

/**
 * Names of closed forms whose entries a later form has taken over. A closed form must not store its entries again, as
 * it otherwise would when one of its uploads finishes.
 */
const takenOver = new Set<string>();

/** The edit in a job that saves a product and was refused by the back office; an empty list for any other job. */
function refusedEdit(job: OutboxJob): UnsavedForm[] {
  const edit = job.status === 'failed' && job.route === PRODUCT_SAVE_PATH && queuedProductEdit(job);
  return edit ? [{ ...edit, name: job.id, at: job.createdAt, refusal: job.lastError, jobId: job.id }] : [];
}

const isReadable = ({ form, before }: Partial<UnsavedForm>): boolean => isRecord(form) && isRecord(before);

/** Stores the entries of an open form, in case the app is closed before they are saved. */
export function unsavedEntries(productId: number) {
  // Another staff member may have signed in by the time there are entries to store.
  const owner = workOwnerId();
  const name = createUniqueId('form');
  /** The stored entries that this form may replace: its own and those that it has taken over. */
  const ownNames = new Set([name]);

  function replaceEntries(entry?: UnsavedForm): void {
    for (const one of ownNames)
      saveDraft(KEY_PREFIX + one, one === name ? entry : undefined, { lasts: true, by: owner });
  }

  return {
    name,

    keep(entries: Omit<UnsavedForm, 'name' | 'at'>): void {
      if (!takenOver.has(name)) replaceEntries({ ...entries, name, at: clock.now() });
    },

    forget: (): void => replaceEntries(),

    /**
     * Entries for this product that were never saved, the oldest first: either the app was closed, or the back office
     * has refused them when they were sent later.
     */
    async earlier(): Promise<UnsavedForm[]> {
      await loadDrafts().catch(() => {});
      const kept = getDraftsByPrefix<UnsavedForm>(KEY_PREFIX).filter(
        (one) =>
          isReadable(one) &&
          one.form.id === productId &&
          !ownNames.has(one.name) &&
          !runningProductSaves.has(one.name),
      );
      // Entries of new products have no id and may belong to different products, so take the latest only.
      if (kept.length) return productId ? kept : kept.slice(-1);
      const refused = (await outbox.list()).flatMap(refusedEdit);
      return refused.filter(({ form }) => form.id === productId).slice(-1);
    },

    /** Takes over earlier entries: this form now stores and removes them. */
    takeOver(earlier: UnsavedForm[]): void {
      for (const one of earlier) {
        takenOver.add(one.name);
        ownNames.add(one.name);
      }
    },
  };
}
