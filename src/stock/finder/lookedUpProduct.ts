import { productById } from '../../catalogue/productIndex';
import type { CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import { type Id, sameId } from '../../foundation/records/ids';
import { defaultChoice, defaultGrade, type ProductChoice } from '../../catalogue/pricing';

/** A product that was looked up, with the grade and pack that were found or chosen. */
export type LookedUpProduct = {
  /** The product as it was found. The phone's catalogue may not have it yet. */
  product: CatalogProduct;
  gradeId: Id;
  /** Undefined for the default pack. */
  packId?: Id;
};

/**
 * Selects the product's default grade and pack. In a scanned product, these are the scanned ones. Returns null for
 * a product without grades, which cannot be shown.
 */
export function toLookedUpProduct(product: CatalogProduct): LookedUpProduct | null {
  const grade = defaultGrade(product);
  const pack = product.packs.find(({ is_default }) => is_default);
  return grade ? { product, gradeId: grade.id, packId: pack?.pack_id } : null;
}

export const hasGrade = ({ qualities }: CatalogProduct, gradeId: Id): boolean =>
  qualities.some(({ id }) => sameId(id, gradeId));

/** What the counter would add to the bill, at the current catalogue price. Null if the grade is gone. */
export function currentChoice(
  { product: found, gradeId, packId }: LookedUpProduct,
  products: CatalogProduct[],
): ProductChoice | null {
  const known = productById(products, found.id);
  // If the catalogue lacks the scanned grade, use the product as it was found: it must not be sold or counted as
  // another grade.
  const product = known && hasGrade(known, gradeId) ? known : found;
  const grade = product.qualities.find(({ id }) => sameId(id, gradeId));
  if (!grade) return null;
  const pack =
    packId !== undefined && [...product.packs, ...found.packs].find(({ pack_id }) => sameId(pack_id, packId));
  return pack ? { product, grade, pack, grams: pack.weight_grams, qty: 1 } : defaultChoice(product, grade);
}

const isSameGrade = (one: LookedUpProduct, other: LookedUpProduct): boolean =>
  sameId(one.product.id, other.product.id) && sameId(one.gradeId, other.gradeId);

const MAX_RECENT = 8;

/** Adds a product to the recent ones: newest first, and each grade only once. */
export const addToRecent = (recent: readonly LookedUpProduct[], find: LookedUpProduct): LookedUpProduct[] =>
  [find, ...recent.filter((one) => !isSameGrade(one, find))].slice(0, MAX_RECENT);

/** Physical stock of a grade, including what is reserved for orders. */
export const physicalStock = ({ on_hand, stock = 0 }: CatalogGrade): number => on_hand ?? stock;

/** Replaces the stock of grades that were counted after the catalogue was loaded. `counts` is keyed by grade id. */
export const applyCounts = (
  products: CatalogProduct[],
  counts: ReadonlyMap<string, number>,
): CatalogProduct[] =>
  counts.size
    ? products.map((product) =>
        product.qualities.some(({ id }) => counts.has(String(id)))
          ? {
              ...product,
              qualities: product.qualities.map((grade) => {
                const counted = counts.get(String(grade.id));
                return counted === undefined
                  ? grade
                  : {
                      ...grade,
                      on_hand: counted,
                      stock: (grade.stock ?? 0) + counted - physicalStock(grade),
                    };
              }),
            }
          : product,
      )
    : products;
