import type { Hono } from 'hono';
import { BANKS } from '../books.ts';
import { parseCart } from '../parseCart.ts';
import {
  findGrade,
  hasStaleRate,
  type PackPrice,
  type Product,
  type ProductWithGrade,
  replaceProduct,
  type SoldLine,
  withGradeRate,
} from '../catalogue.ts';
import { FlatReply } from '../flatReply.ts';
import { renderProductPhoto } from '../photos.ts';
import { bookEntryOf } from '../productBook.ts';
import { announceRates } from '../pushes.ts';
import { Refusal } from '../refusal.ts';
import type { Actions, Env } from '../server.ts';
import type { Shop, Staff } from '../shop.ts';

export const mayCollect = ({ role }: Staff): boolean => ['owner', 'manager', 'salesman'].includes(role);

/** Groups lists by product id, as the real back office does. */
const byProduct = <T>(products: readonly Product[], listOf: (product: Product) => T[]): Record<string, T[]> =>
  Object.fromEntries(products.map((product) => [product.id, listOf(product)]));

/** What the counter sells. Other products are raw material or no longer sold. */
const productsOnSale = ({ products }: Shop): Product[] =>
  products.filter((product) => {
    const { status, product_type } = bookEntryOf(product);
    return status && product_type === 'sale';
  });

/**
 * Finds what a scanned code stands for: a manufacturer's barcode, or the grade and pack price
 * on the shop's own label.
 */
function findCode(
  products: readonly Product[],
  code: string,
): (ProductWithGrade & { price?: PackPrice }) | undefined {
  for (const product of code ? products : []) {
    const bound = product.book?.codes?.find(({ barcode }) => barcode === code);
    const grade = product.grades.find(({ id }) => id === bound?.quality_id) ?? product.grades[0];
    if (grade && (bound || product.barcode === code))
      return { product, grade, price: product.prices.find(({ id }) => id === bound?.variation_id) };
  }
  const found = /^\d{12,13}$/.test(code) ? findGrade(products, Number(code.slice(0, 6))) : undefined;
  const priceId = Number(code.slice(6, 12));
  const price = found?.product.prices.find(({ id }) => id === priceId);
  return found && (price || !priceId) ? { ...found, price } : undefined;
}

/** Refuses a bill or order if its rates have changed since the phone fetched them. */
export function refuseStaleRates(shop: Shop, fields: Record<string, string>): void {
  const cart = parseCart<SoldLine>(fields);
  if (!fields.offline_replay && cart.some((line) => hasStaleRate(shop.products, line)))
    throw new Refusal('STALE_RATES: rates have changed, please check the bill again.');
}

export const catalogue: Actions = {
  kq_get_pos_catalog: ({ shop, staff }) => ({
    categories: shop.categories.filter(({ status }) => status).map(({ id, name }) => ({ id, name })),
    products: productsOnSale(shop).map(
      ({ id, name, hindi_name, category_ids, unit, unit_grams, image, sales_count, barcode }) => ({
        id,
        name,
        hindi_name,
        category_ids,
        unit,
        unit_grams,
        image,
        sales_count,
        barcode,
      }),
    ),
    qualities: byProduct(shop.products, ({ grades }) => grades.map(({ avg_cost: _cost, ...grade }) => grade)),
    variations: byProduct(shop.products, ({ packs }) => packs),
    variation_prices: byProduct(shop.products, ({ prices }) => prices),
    banks: BANKS,
    payment_methods: ['cash', 'upi', 'split', 'udhaar'],
    permissions: staff.permissions,
    staff_role: staff.role,
    can_collect_payments: mayCollect(staff) ? 1 : 0,
  }),
  kq_set_grade_rate: ({ shop, staff, fields }) => {
    if (staff.permissions.edit_inventory === 0) throw new Refusal('Your login cannot change rates.');
    const rate = Number(fields.price_per_kg);
    const found = findGrade(shop.products, Number(fields.quality_id));
    if (!found) throw new Refusal('This grade is no longer sold.');
    if (!(rate > 0)) throw new Refusal('Enter a rate above 0.');
    const product = withGradeRate(found, rate);
    replaceProduct(shop, product);
    announceRates(shop);
    return {
      old_price: found.grade.price_per_kg,
      price_per_kg: rate,
      packs: product.prices
        .filter(({ quality_id }) => quality_id === found.grade.id)
        .map(({ pack_id, price }) => ({
          label: product.packs.find((pack) => pack.pack_id === pack_id)?.label,
          price,
        })),
    };
  },
  kq_toggle_product_boost: ({ shop, fields }) => {
    const product = shop.products.find(({ id }) => id === Number(fields.product_id));
    if (!product) throw new Refusal('This product is no longer sold.');
    const boosted = fields.is_active ? fields.is_active === '1' : !product.boosted;
    const { badge_text, badge_type = '', priority } = fields;
    const boost =
      badge_text === undefined
        ? product.boost
        : { badgeText: badge_text, badgeType: badge_type, priority: Number(priority) };
    replaceProduct(shop, { ...product, boosted, boost });
    return new FlatReply({
      is_boosted: boosted,
      message: boosted
        ? `${product.name} now leads the recommended page.`
        : `${product.name} is back in its usual place.`,
    });
  },
  kq_scan_barcode: ({ shop, fields }) => {
    const found = findCode(shop.products, fields.barcode ?? '');
    if (!found) return null;
    const { product, grade, price } = found;
    const pack = product.packs.find(({ pack_id }) => pack_id === price?.pack_id);
    return {
      product_id: product.id,
      product_name: product.name,
      barcode: product.barcode,
      quality_id: grade.id,
      quality_name: grade.quality_name,
      price_per_kg: grade.price_per_kg,
      stock_qty: grade.stock,
      pack_id: pack?.pack_id ?? null,
      pack_label: pack?.label ?? '',
      pack_weight: pack?.weight_grams ?? 0,
      unit_grams: product.unit_grams || null,
    };
  },
};

/** Serves the products' pictures, as the media host does. */
export function serveProductPictures(app: Hono<Env>, shop: () => Shop): void {
  app.get('/media/uploads/products/:file', (c) => {
    const product = shop().products.find(({ id }) => id === parseInt(c.req.param('file'), 10));
    if (!product) return c.notFound();
    return c.body(renderProductPhoto(product), 200, {
      'Content-Type': 'image/png',
      'Cache-Control': 'max-age=86400',
    });
  });
}
