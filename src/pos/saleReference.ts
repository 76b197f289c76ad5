import { newReference } from '../foundation/reference';
import type { CartLine } from '../foundation/saleRecords';

type Sale = { cart: CartLine[] };

const last = new WeakMap<CartLine[], { content: string; reference: string }>();

/**
 * The reference by which the back office books a sale once. It stays the same however often Save is
 * pressed, until something in the sale changes: the answer to the first press may have been lost.
 */
export function saleReference(prefix: string, sale: Sale): string {
  const content = JSON.stringify(sale);
  const known = last.get(sale.cart);
  if (known?.content === content) return known.reference;
  const reference = newReference(prefix);
  last.set(sale.cart, { content, reference });
  return reference;
}
