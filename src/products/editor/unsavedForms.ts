import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { orderedStore } from '../../foundation/orderedStore';
import { ownerOfWork } from '../../foundation/session/session';
import type { SaveBody } from '../productDraft';
import { detailOf, type ProductDetail } from '../productRecords';
import { inDetail, SAVE } from '../waitingChanges';
import { formOfDetail, type ProductForm } from './productForm';

/** What somebody has typed over a form, and the form as it was filled. */
export type Entries = { form: ProductForm; before: ProductForm };

export type UnsavedForm = Entries & {
  at: number;
  /** Why the back office would not have it, where it has seen it. */
  refusal?: string;
  /** The refused save, which the next one replaces. */
  jobId?: string;
};

/** Who typed it is part of the name: nobody finds a colleague's entries on a shared phone. */
type Kept = UnsavedForm & { of: string };

const store = orderedStore<Kept>(
  '@kvr_unsaved_products_v1',
  (kept) => !!kept?.of && !!kept.form && !!kept.before,
);

const nameOf = async (productId: number): Promise<string> => `${await ownerOfWork()}:${productId}`;

const attempt = (write: Promise<unknown>): Promise<void> =>
  write.then(
    () => {},
    (error: unknown) => console.warn('[products] Unsaved entries could not be kept:', error),
  );

/** Keeps what is being typed for the case that the app is closed before it is saved. */
export async function keepUnsaved({ form, before }: Entries): Promise<void> {
  const of = await nameOf(form.id);
  const entry: Kept = { of, form, before, at: Date.now() };
  await attempt(store.change((list) => [...list.filter((kept) => kept.of !== of), entry]));
}

export async function forgetUnsaved(productId: number): Promise<void> {
  const of = await nameOf(productId);
  await attempt(
    store.change((list) =>
      list.some((kept) => kept.of === of) ? list.filter((kept) => kept.of !== of) : list,
    ),
  );
}

const isRefusedSave = (job: OutboxJob, productId: number): boolean =>
  job.status === 'failed' && job.route === SAVE && (job.body as SaveBody).id === productId;

/** What was typed for a product and never reached the book: the app was closed, or a later sending was refused. */
export async function unsavedOf(
  productId: number,
  detail: ProductDetail = detailOf(),
): Promise<UnsavedForm | undefined> {
  const of = await nameOf(productId);
  const kept = (await store.read().catch(() => [])).find((one) => one.of === of);
  if (kept) return kept;
  const job = (await outbox.list()).findLast((one) => isRefusedSave(one, productId));
  return (
    job && {
      form: formOfDetail(inDetail(detail, { at: job.createdAt, saved: job.body as SaveBody })),
      before: formOfDetail(detail),
      at: job.createdAt,
      refusal: job.lastError,
      jobId: job.id,
    }
  );
}
