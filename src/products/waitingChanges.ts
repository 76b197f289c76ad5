import type { CountBody } from '../foundation/forms/stockCounts';
import { num } from '../foundation/texts/numbers';
import { patchCached } from '../foundation/offline/cache';
import { outbox, type OutboxJob } from '../foundation/offline/outbox';
import { formOfDetail, formOfRecord } from './editor/productForm';
import type { GradeSaveBody, ProductSaveBody } from './productDraft';
import { mergedProductBody, type ProductEdit, queuedProductEdit } from './productEdit';
import {
  type PackTemplate,
  type ProductDetail,
  type ProductGrade,
  type ProductList,
  type ProductRecord,
  stockOfGrades,
} from './productRecords';

/** Cache keys of the product list and of a product's full record. */
export const PRODUCT_LIST_KEY = 'products/list';
export const productDetailKey = (productId: number): string => `products/detail/${productId}`;

export const PRODUCT_SAVE_PATH = '/products/save';
export const STOCK_COUNT_PATH = '/products/adjust-stock';

/** Request body for the stock count of one grade. */
export type GradeCountBody = CountBody & { quality_id: number; note: string };

/** A product edit or a stock count that has not reached the back office yet. */
type WaitingChange = { at: number } & ({ edit: ProductEdit } | { counted: GradeCountBody });

function changeOf(job: OutboxJob): WaitingChange | undefined {
  const { route, body, createdAt: at } = job;
  if (route === STOCK_COUNT_PATH) return { at, counted: body as GradeCountBody };
  const edit = route === PRODUCT_SAVE_PATH && queuedProductEdit(job);
  return edit ? { at, edit } : undefined;
}

/** The changes that are queued on this phone, the oldest first. */
export const waitingProductChanges = async (): Promise<WaitingChange[]> =>
  (await outbox.list()).filter(({ status }) => status === 'pending').flatMap((job) => changeOf(job) ?? []);

/** Queued stock counts: the new quantity by grade id. */
export const waitingStockCounts = async (): Promise<Map<string, number>> =>
  new Map(
    (await waitingProductChanges()).flatMap((change) =>
      'counted' in change ? [[String(change.counted.quality_id), change.counted.new_qty]] : [],
    ),
  );

/** Applies a waiting change to data from the back office. */
type ApplyChange<Part> = (part: Part, change: WaitingChange) => Part;

/**
 * Loads data from the back office and applies the changes that wait on this phone. The queue is read before and after
 * loading, because a change may be sent while the answer is on its way.
 */
export async function loadWithWaitingChanges<Part>(
  load: () => Promise<Part>,
  apply: ApplyChange<Part>,
): Promise<Part> {
  const waited = await waitingProductChanges();
  const fresh = await load();
  return [...waited, ...(await waitingProductChanges())].reduce(apply, fresh);
}

/**
 * Applies the waiting changes to the cached product list and, if an id is given, to the cached record of
 * that product.
 */
export async function applyWaitingToCache(productId = 0): Promise<void> {
  const changes = await waitingProductChanges();
  await patchCached<ProductList>(PRODUCT_LIST_KEY, (list) => changes.reduce(applyToProductList, list));
  if (productId)
    await patchCached<ProductDetail>(productDetailKey(productId), (detail) =>
      changes.reduce(applyToProductDetail, detail),
    );
}

/** The grades in a save request. Existing grades keep their stock, because saving a product does not change it. */
function savedGrades(body: ProductSaveBody, before: ProductGrade[]): ProductGrade[] {
  return (JSON.parse(body.qualities_json) as GradeSaveBody[]).map(
    ({ id, name, price, stock, cost, location_id }) => {
      const known = id ? before.find((grade) => grade.id === id) : undefined;
      const stock_kg = known?.stock_kg ?? num(stock);
      const sent = { id, quality_name: name, price_per_kg: price, avg_cost: num(cost), location_id };
      return { ...known, ...sent, stock_kg };
    },
  );
}

const sharedFields = (body: ProductSaveBody) => ({
  name: body.name,
  category_id: body.category_id,
  unit: body.unit,
  unit_grams: num(body.unit_grams),
  hsn_code: body.hsn_code,
  gst_percent: body.gst_percent,
  status: body.status,
  web_visible: body.web_visible,
  image: body.image,
  barcode: body.barcode || null,
});

function savedRecord(
  body: ProductSaveBody,
  { categories }: ProductList,
  before?: ProductRecord,
): Omit<ProductRecord, 'id'> {
  const qualities = savedGrades(body, before?.qualities ?? []);
  const rates = qualities.map(({ price_per_kg }) => price_per_kg).filter((rate) => rate > 0);
  return {
    batches: [],
    variations: [],
    ...before,
    ...sharedFields(body),
    category_name: categories.find(({ id }) => id === body.category_id)?.name ?? '',
    main_price: rates.length ? Math.min(...rates) : 0,
    main_stock: stockOfGrades(qualities),
    qualities,
    templates: JSON.parse(body.templates_json) as PackTemplate[],
  };
}

/** The product with the counted stock of its grades; `counts` has the quantity by grade id. */
function withCountedStock(product: ProductRecord, counts: ReadonlyMap<number, number>): ProductRecord {
  if (!product.qualities.some(({ id }) => counts.has(id))) return product;
  const qualities = product.qualities.map((grade) => ({
    ...grade,
    stock_kg: counts.get(grade.id) ?? grade.stock_kg,
  }));
  return { ...product, qualities, main_stock: stockOfGrades(qualities) };
}

export function applyToProductList(list: ProductList, change: WaitingChange): ProductList {
  const { products } = list;
  if ('counted' in change) {
    const counts = new Map([[change.counted.quality_id, change.counted.new_qty]]);
    return { ...list, products: products.map((product) => withCountedStock(product, counts)) };
  }
  const { at, edit } = change;
  if (edit.form.id)
    return {
      ...list,
      products: products.map((product) =>
        product.id === edit.form.id
          ? { ...savedRecord(mergedProductBody(edit, formOfRecord(product)), list, product), id: product.id }
          : product,
      ),
    };
  const temporaryId = -at;
  const added: ProductRecord = {
    ...savedRecord(mergedProductBody(edit), list),
    id: temporaryId,
    isPending: true,
  };
  return { ...list, products: [added, ...products.filter((product) => product.id !== temporaryId)] };
}

export function applyToProductDetail(detail: ProductDetail, change: WaitingChange): ProductDetail {
  if ('counted' in change) {
    const { quality_id, new_qty } = change.counted;
    return {
      ...detail,
      qualities: detail.qualities.map((grade) =>
        grade.id === quality_id ? { ...grade, stock_kg: new_qty } : grade,
      ),
    };
  }
  if (change.edit.form.id !== detail.product.id) return detail;
  const saved = mergedProductBody(change.edit, formOfDetail(detail));
  return {
    ...detail,
    product: {
      ...detail.product,
      ...sharedFields(saved),
      product_type: saved.product_type,
      meta_title: saved.meta_title,
      meta_description: saved.meta_description,
    },
    qualities: savedGrades(saved, detail.qualities),
    templates: JSON.parse(saved.templates_json) as PackTemplate[],
    gallery: JSON.parse(saved.images_json) as ProductDetail['gallery'],
    details: {
      ...detail.details,
      ...saved,
      benefits: saved.benefits_json,
      nutrient_tags: saved.nutrient_tags_json,
      keywords: saved.keywords_json,
    },
  };
}
