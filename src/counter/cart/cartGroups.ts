import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { sameId } from '../../foundation/records/ids';
import type { CartLine } from '../../foundation/records/saleRecords';

/** A row of the cart: a plain line, or a mix box with all of its lines. */
export type CartGroup = { kind: 'line'; item: CartLine } | { kind: 'mix'; mixId: string; lines: CartLine[] };

/** Groups the lines of each mix box into one row, at the position of its first line. */
export function groupCart(lines: CartLine[]): CartGroup[] {
  const groups: CartGroup[] = [];
  const mixes = new Map<string, CartLine[]>();
  for (const item of lines) {
    const mixId = item.mix_id;
    if (!mixId) {
      groups.push({ kind: 'line', item });
      continue;
    }
    const known = mixes.get(mixId);
    if (known) {
      known.push(item);
      continue;
    }
    const ofMix = [item];
    mixes.set(mixId, ofMix);
    groups.push({ kind: 'mix', mixId, lines: ofMix });
  }
  return groups;
}

/** The weight in grams of all goods sold by weight. Goods sold by the piece are not counted. */
export const cartWeightGrams = (lines: CartLine[]): number =>
  lines.reduce((sum, { is_weight, grams }) => sum + (is_weight ? grams : 0), 0);

/**
 * The first eight products whose name contains the text, each with its number of cart lines outside mix
 * boxes.
 */
export function findProducts(
  products: CatalogProduct[],
  text: string,
  lines: CartLine[],
): { product: CatalogProduct; inCart: number }[] {
  const wanted = text.trim().toLowerCase();
  const found: { product: CatalogProduct; inCart: number }[] = [];
  if (!wanted) return found;
  for (const product of products) {
    if (!product.name.toLowerCase().includes(wanted)) continue;
    found.push({
      product,
      inCart: lines.filter((line) => !line.mix_id && sameId(line.product_id, product.id)).length,
    });
    if (found.length === 8) break;
  }
  return found;
}
