import { digestOf } from '../../foundation/texts/reference';
import type { FormFields } from '../../foundation/requests/transport';
import type { CartLine } from '../../foundation/records/saleRecords';

/** Forty bits of the digest as eight characters. */
const eightOf = (hex: string): string => Number(`0x${hex}`).toString(36).padStart(8, '0');

/**
 * The reference by which the back office books a sale once. It follows from what is being saved, so
 * that another press of Save sends the same one, also after a lost answer or a killed app. Two
 * customers who buy the same differ by the ids of their lines.
 */
export function saleReference(prefix: string, cart: CartLine[], form: FormFields): string {
  const digest = digestOf([cart.map(({ line_id }) => line_id), form]);
  return `${prefix}-${eightOf(digest.slice(0, 10))}-${eightOf(digest.slice(10, 20))}`;
}
