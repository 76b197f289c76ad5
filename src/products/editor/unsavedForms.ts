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
  /** A product's id; each new product has a name of its own, so that two of them do not take each other's place. */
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
  (kept) => !!kept?.name && !!kept.form && !!kept.before,
);

const isOf =
  (owner: string, name: string) =>
  (kept: Kept): boolean =>
    kept.of === owner && kept.name === name;

const attempt = (write: Promise<unknown>): Promise<void> =>
  write.then(
    () => {},
    (error: unknown) => console.warn('[products] Unsaved entries could not be kept:', error),
  );

/** Keeps what is being typed for the case that the app is closed before it is saved. */
export async function keepUnsaved(name: string, { form, before }: Entries): Promise<void> {
  const of = await ownerOfWork();
  const isFormer = isOf(of, name);
  const entry: Kept = { of, name, form, before, at: Date.now() };
  await attempt(store.change((list) => [...list.filter((kept) => !isFormer(kept)), entry]));
}

export async function forgetUnsaved(name: string): Promise<void> {
  const isGone = isOf(await ownerOfWork(), name);
  await attempt(store.change((list) => (list.some(isGone) ? list.filter((kept) => !isGone(kept)) : list)));
}

/** New products on their way to the book. Their form may be closed by then, and the next one is for another. */
export const onTheirWay = new Set<string>();

const isRefusedSave = (job: OutboxJob, productId: number): boolean =>
  job.status === 'failed' && job.route === SAVE && (job.body as SaveBody).id === productId;

/** What was typed for a product and never reached the book: the app was closed, or a later sending was refused. */
export async function unsavedOf(
  productId: number,
  detail: ProductDetail = detailOf(),
): Promise<UnsavedForm | undefined> {
  const of = await ownerOfWork();
  const kept = (await store.read().catch(() => [])).findLast(
    (one) => one.of === of && one.form.id === productId && !onTheirWay.has(one.name),
  );
  if (kept) return kept;
  const job = (await outbox.list()).findLast((one) => isRefusedSave(one, productId));
  return (
    job && {
      name: productId ? String(productId) : job.id,
      form: formOfDetail(inDetail(detail, { at: job.createdAt, saved: job.body as SaveBody })),
      before: formOfDetail(detail),
      at: job.createdAt,
      refusal: job.lastError,
      jobId: job.id,
    }
  );
}
