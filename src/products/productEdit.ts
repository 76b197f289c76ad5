import type { OutboxJob } from '../foundation/offline/outbox';
import { productDraftOf, type ProductForm } from './editor/productForm';
import { mergeProductForm } from './editor/mergeProductForm';
import { type ProductSaveBody, productSaveBody } from './productDraft';

/**
 * An edited product form, and the form as it was before the edit. Only the fields that differ were changed
 * by the person.
 */
export type ProductEdit = {
  form: ProductForm;
  before: ProductForm;
};

/** Request body for the whole product: the edit merged into `now`, which is the latest state of the product. */
export function mergedProductBody({ form, before }: ProductEdit, now: ProductForm = before): ProductSaveBody {
  const whole = form.id ? mergeProductForm(form, before, now) : form;
  return productSaveBody(productDraftOf(whole, now.cover));
}

/** The product edit in a queued request, if it has one. */
export const queuedProductEdit = ({ changes }: Pick<OutboxJob, 'changes'>): ProductEdit | undefined =>
  changes as ProductEdit | undefined;
