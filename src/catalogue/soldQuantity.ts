import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { roundTo } from '../foundation/texts/numbers';
import { unitsInPack } from './pricing';

/** `grams` is 1000 for each piece of goods that are sold by the piece. */
export type SoldQuantity = { grams: number; isWeight: boolean; unit?: string };

/** A line of a bill. The back office tells neither its unit nor its pack. */
type SoldLine = {
  name: string;
  quality: string;
  grams: number;
  amount: number;
  /** Only known for bills that wait on this phone. */
  sold?: SoldQuantity;
};

/**
 * The quantity of a bill's line. Its unit is that of the product with this name in the catalogue. For goods sold by the
 * piece, the back office may count 1000 grams for each piece, or the real weight of small packs. The quantity whose price
 * fits the line's amount is the right one.
 */
export function soldQuantity(
  { name, quality, grams, amount, sold }: SoldLine,
  products: readonly CatalogProduct[],
): SoldQuantity {
  if (sold) return sold;
  const gradeOf = ({ qualities }: CatalogProduct) =>
    qualities.find(({ quality_name }) => quality_name === quality);
  const sameName = products.filter((product) => product.name === name);
  const product = sameName.find(gradeOf) ?? sameName[0];
  if (!product || product.is_weight) return { grams, isWeight: true };
  const rate = (gradeOf(product) ?? product.qualities[0])?.price_per_kg ?? 0;
  const packed = product.packs.map(({ weight_grams }) => weight_grams / unitsInPack(product, weight_grams));
  const possible = [1000, ...packed.filter((pieceGrams) => pieceGrams > 0)].map((pieceGrams) =>
    roundTo(grams / pieceGrams, 3),
  );
  /**
   * The lowest is the best. The price may differ a little after a discount or a new rate, so whole pieces are better than a
   * fraction that fits the price only slightly better.
   */
  const misfit = (pieces: number): number => {
    const price = pieces * rate;
    const ratio = price > 0 && amount > 0 ? Math.max(price / amount, amount / price) : 1;
    return Number.isInteger(pieces) ? ratio : 1.3 * ratio;
  };
  const pieces = possible.reduce((best, other) => (misfit(other) < misfit(best) ? other : best));
  return { grams: 1000 * pieces, isWeight: false, unit: product.unit };
}
