import { productById } from '../../catalogue/productIndex';
import type { CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import { type Id, sameId } from '../../foundation/records/ids';
import { type Choice, defaultGrade, usualChoice } from '../../catalogue/pricing';

/** A product that somebody looked up, in one of its grades and packs. */
export type Find = {
  /** As it was found: the phone's catalogue may not have it yet. */
  product: CatalogProduct;
  gradeId: Id;
  /** None for whatever the counter sells when nobody says more. */
  packId?: Id;
};

/** A product with its marks says which grade and pack were meant; one without grades cannot be shown. */
export function findOf(product: CatalogProduct): Find | null {
  const grade = defaultGrade(product);
  const pack = product.packs.find(({ is_default }) => is_default);
  return grade ? { product, gradeId: grade.id, packId: pack?.pack_id } : null;
}

export const hasGrade = ({ qualities }: CatalogProduct, gradeId: Id): boolean =>
  qualities.some(({ id }) => sameId(id, gradeId));

/** By today's catalogue: what the counter would put on the bill, at its price. */
export function choiceOf(
  { product: found, gradeId, packId }: Find,
  products: CatalogProduct[],
): Choice | null {
  const known = productById(products, found.id);
  // Goods that wear a grade's sticker are never shown, counted or sold as another grade.
  const product = known && hasGrade(known, gradeId) ? known : found;
  const grade = product.qualities.find(({ id }) => sameId(id, gradeId));
  if (!grade) return null;
  const pack =
    packId !== undefined && [...product.packs, ...found.packs].find(({ pack_id }) => sameId(pack_id, packId));
  return pack ? { product, grade, pack, grams: pack.weight_grams, qty: 1 } : usualChoice(product, grade);
}

const isSame = (one: Find, other: Find): boolean =>
  sameId(one.product.id, other.product.id) && sameId(one.gradeId, other.gradeId);

const REMEMBERED = 8;

/** The newest first, each grade once. */
export const withFind = (recent: readonly Find[], find: Find): Find[] =>
  [find, ...recent.filter((one) => !isSame(one, find))].slice(0, REMEMBERED);

/** What lies there of a grade, whether it is promised to somebody or not. */
export const onHand = ({ on_hand, stock = 0 }: CatalogGrade): number => on_hand ?? stock;

/** The goods with what was counted since the catalogue came. */
export const withCounts = (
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
                  : { ...grade, on_hand: counted, stock: (grade.stock ?? 0) + counted - onHand(grade) };
              }),
            }
          : product,
      )
    : products;
