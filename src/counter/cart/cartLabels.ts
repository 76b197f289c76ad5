import { cartQtyLabel } from '../../foundation/texts/amounts';
import type { Id } from '../../foundation/records/ids';
import type { CartLine } from '../../foundation/records/saleRecords';

/** Made once for each state of a cart: every card on screen asks after every tap. */
const known = new WeakMap<CartLine[], Map<string, string>>();

function labelsOf(cart: CartLine[]): Map<string, string> {
  const linesByProduct = new Map<string, CartLine[]>();
  for (const line of cart) {
    const lines = linesByProduct.get(String(line.product_id));
    if (lines) lines.push(line);
    else linesByProduct.set(String(line.product_id), [line]);
  }
  return new Map([...linesByProduct].map(([id, lines]) => [id, cartQtyLabel(lines)]));
}

/** What a bill holds of a product, "2×500gm + 250gm"; empty when it holds none. */
export function cartLabel(cart: CartLine[], productId: Id): string {
  let labels = known.get(cart);
  if (!labels) {
    labels = labelsOf(cart);
    known.set(cart, labels);
  }
  return labels.get(String(productId)) ?? '';
}
