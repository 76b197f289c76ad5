import type { OutboxJob } from '../foundation/offline/outbox';
import { productDraftOf, type ProductForm } from './editor/productForm';
import { typedOver } from './editor/typedOver';
import { type SaveBody, saveBodyOf } from './productDraft';

/** What somebody has typed over a form, and the form as it was filled: what differs is theirs, nothing else. */
export type ProductEdit = {
  form: ProductForm;
  before: ProductForm;
};

/** The whole product with an edit in it, as the back office wants it: laid over how the product stands by now. */
export function bodyWith({ form, before }: ProductEdit, now: ProductForm = before): SaveBody {
  const whole = form.id ? typedOver(form, before, now) : form;
  return saveBodyOf(productDraftOf(whole, now.cover));
}

/** The edit that a waiting job carries. */
export const editIn = ({ changes }: Pick<OutboxJob, 'changes'>): ProductEdit | undefined =>
  changes as ProductEdit | undefined;
