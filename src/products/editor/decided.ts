import { overLatest } from '../../foundation/forms/latest';
import { netStatus } from '../../foundation/requests/netStatus';
import type { ProductEdit } from '../productEdit';
import { readProductNow } from '../productsClient';
import { formOfDetail, type ProductForm } from './productForm';
import { typedOver } from './typedOver';

/** What people call what two of them may change of a product. */
const NAMES = {
  name: 'Name',
  categoryId: 'Category',
  barcode: 'Barcode',
  hsn: 'HSN',
  gst: 'GST',
  unit: 'Unit',
  type: 'Type',
  active: 'Active',
  onWeb: 'On Website',
  rate: 'Rate',
  cost: 'Cost',
  weight: 'Pack',
  extra: 'Extra Charge',
};

/**
 * An edit after whoever saves it has decided what holds where somebody else has changed the same. What waits on the
 * phone asks nobody: the later change holds.
 */
export async function decided(edit: ProductEdit): Promise<ProductEdit> {
  const { form, before } = edit;
  const isKnown = form.id && netStatus.isOnline();
  const now = isKnown ? await readProductNow(form.id).then(formOfDetail, () => null) : null;
  if (!now) return edit;
  const whole = await overLatest<ProductForm>(
    { was: before, is: form },
    {
      read: async () => now,
      names: NAMES,
      lay: (_edit, _now, decide) => typedOver(form, before, now, decide),
    },
  );
  return { form: whole, before: now, isLatest: true };
}
