import { cartQtyLabel } from '../../foundation/texts/amounts';
import type { Id } from '../../foundation/records/ids';
import type { CartLine } from '../../foundation/records/saleRecords';

/** Labels by cart array, computed once per change, because after each tap every visible card reads one. */
const labelCache = new WeakMap<CartLine[], Map<string, string>>();

function labelsOf(cart: CartLine[]): Map<string, string> {
  const linesByProduct = new Map<string, CartLine[]>();
  for (const line of cart) {
    const lines = linesByProduct.get(String(line.product_id));
    if (lines) lines.push(line);
    else linesByProduct.set(String(line.product_id), [line]);
  }
  return new Map([...linesByProduct].map(([id, lines]) => [id, cartQtyLabel(lines)]));
}

/** How much of a product is in the cart, for example "2×500gm + 250gm"; empty if there is none. */
export function productCartLabel(cart: CartLine[], productId: Id): string {
  let labels = labelCache.get(cart);
  if (!labels) {
    labels = labelsOf(cart);
    labelCache.set(cart, labels);
  }
  return labels.get(String(productId)) ?? '';
}
