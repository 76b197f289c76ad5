import { roundTo } from '../foundation/texts/numbers';
import { holdsSeveralPieces, packPriceEstimate } from './packPriceEstimate';
import type { BoundCode, PackTemplate, PackVariation, Product, ProductRecord } from './productRecords';
import { colors } from '../foundation/look/tokens';

/** Stock up to this amount, in the product's unit, counts as low. */
const LOW_STOCK = 10;

export const isLowStock = ({ main_stock }: ProductRecord): boolean => main_stock <= LOW_STOCK;

type StockLevel = { text: string; color: string };

export function stockLevel({ main_stock, unit }: ProductRecord): StockLevel {
  if (main_stock <= 0) return { text: 'Out of Stock', color: colors.dangerBright };
  return {
    text: `${main_stock.toFixed(2)} ${unit}`,
    color: main_stock <= LOW_STOCK ? colors.amber : colors.coGreen,
  };
}

/** Rounded to three decimals at most: 12.5, 0.25, 3. */
export const qtyText = (quantity: number): string => String(roundTo(quantity, 3));

const lowest = (amounts: number[]): number => {
  const known = amounts.filter((amount) => amount > 0);
  return known.length ? Math.min(...known) : 0;
};

/** The prices on a product's card. The margin is a percentage of the rate. */
export function productCardPrices(product: ProductRecord): {
  rate: number;
  cost: number;
  margin: number;
  /** Price of a single piece; 0 when the product is not sold by the piece. */
  piece: number;
} {
  const rate = lowest(product.qualities.map(({ price_per_kg }) => price_per_kg)) || product.main_price;
  const cost = lowest(product.qualities.map(({ avg_cost }) => avg_cost));
  const single = product.templates.find(isSinglePiece);
  return {
    rate,
    cost,
    margin: rate && cost ? roundTo(((rate - cost) / rate) * 100, 0) : 0,
    piece: single ? estimatePackPrice(single, rate, product) : 0,
  };
}

const PIECES = /(?<![a-z])(pcs?|pieces?)(?![a-z])/i;

export const isSinglePiece = ({ unit, weight }: PackTemplate): boolean =>
  (unit.toLowerCase() === 'pcs' || PIECES.test(weight)) && !holdsSeveralPieces(weight);

/** Number of packs and grades that have their own barcode. */
export const boundCodeCount = (product: { batches: BoundCode[]; variations: PackVariation[] }): number =>
  product.batches.filter(({ barcode }) => barcode).length ||
  product.variations.filter(({ barcode }) => barcode).length;

/** Text of the barcode button on a product's card; empty when the product has no barcode at all. */
export function barcodeButtonText(product: ProductRecord): string {
  const bound = boundCodeCount(product);
  if (product.barcode) return product.barcode + (bound > 1 ? ` (+${bound})` : '');
  return bound ? `${bound} Pack Barcode${bound > 1 ? 's' : ''}` : '';
}

const estimatePackPrice = (pack: PackTemplate, rate: number, { unit, unit_grams }: Product): number =>
  packPriceEstimate(pack.weight || '25g pcs', pack.extra, rate, unit, unit_grams);

/** Price of a pack: its fixed price if it has one, otherwise an estimate from its contents. */
export function templatePrice(
  pack: PackTemplate,
  variations: PackVariation[],
  rate: number,
  product: Product,
): number {
  const label = pack.weight.trim().toLowerCase();
  const own = variations.find(
    (one) => one.label.trim().toLowerCase() === label || (!!pack.id && one.pack_id === pack.id),
  );
  return own && own.price > 0 ? own.price : estimatePackPrice(pack, rate, product);
}
