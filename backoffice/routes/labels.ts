import { LABEL_DESIGNS, labelProduct, SELLER } from '../labelKit.ts';
import { openScriptPage } from '../packs/scriptPage.ts';
import { Refusal } from '../refusal.ts';
import type { Actions, Call } from '../server.ts';

/**
 * How many labels a person has printed and may still print. Tests and labels that
 * never came out do not count.
 */
function quotaOf({ shop, staff }: Pick<Call, 'shop' | 'staff'>) {
  const used = shop.labelPrints
    .filter((print) => print.staffId === staff.id && !print.isTakenBack && print.fields.is_test_print !== '1')
    .reduce((sum, { fields }) => sum + Number(fields.copies), 0);
  const limit = shop.labelLimit;
  return { limit, used, remaining: limit ? Math.max(0, limit - used) : null };
}

export const labels: Actions = {
  kq_label_kit: ({ shop }) => ({
    products: shop.products.map(labelProduct),
    designs: LABEL_DESIGNS,
    seller: SELLER,
    pack_version: shop.printPacks['label-pack.js']!.version,
  }),
  kq_render_label: async ({ shop, fields }) => {
    const product = shop.products.find(({ id }) => id === Number(fields.product_id));
    if (!product) throw new Refusal('Product not found.');
    const run = openScriptPage();
    run(shop.printPacks['label-pack.js']!.text);
    const input = {
      type: fields.type,
      product: labelProduct(product),
      qualityId: Number(fields.quality_id),
      variationId: Number(fields.variation_id),
      mfg: fields.mfg,
      price: Number(fields.price),
      design: LABEL_DESIGNS[fields.type ?? ''],
      seller: SELLER,
      copies: Number(fields.copies),
      gapMm: Number(fields.gap || 2),
      density: Number(fields.density || 8),
      want: fields.want,
    };
    return run(`KVRLabel.label(${JSON.stringify(input)})`);
  },
  kq_label_quota: quotaOf,
  kq_log_label_print: ({ shop, staff, fields }) => {
    if (!staff.permissions.page_labels) throw new Refusal('Access Denied: your role prints no labels.', 403);
    const { limit, remaining } = quotaOf({ shop, staff });
    // What was printed offline cannot be refused any more.
    const isAsked = fields.is_test_print !== '1' && !fields.offline;
    if (isAsked && remaining !== null && Number(fields.copies) > remaining)
      throw new Refusal(`LABEL_LIMIT: ${remaining} of your ${limit} labels are left today.`);
    const log_id = shop.labelPrints.push({ staffId: staff.id, fields });
    return { log_id, quota: quotaOf({ shop, staff }) };
  },
  kq_cancel_label_print: ({ shop, fields }) => {
    const print = shop.labelPrints[Number(fields.log_id) - 1];
    if (print) print.isTakenBack = true;
  },
};
