import { jsonHash } from '../../foundation/texts/uniqueId';
import type { FormFields } from '../../foundation/requests/transport';
import type { CartLine } from '../../foundation/records/saleRecords';

/** Forty bits of the digest as eight characters. */
const toEightChars = (hex: string): string => Number(`0x${hex}`).toString(36).padStart(8, '0');

/**
 * The reference (idempotency key) by which the back office books a sale only once. It is computed from what
 * is being saved, so that saving the same sale again sends the same reference, even after a lost answer or a
 * restart of the app. It includes the ids of the cart lines, because two customers may buy the same goods.
 */
export function saleReference(prefix: string, cart: CartLine[], form: FormFields): string {
  const digest = jsonHash([cart.map(({ line_id }) => line_id), form]);
  return `${prefix}-${toEightChars(digest.slice(0, 10))}-${toEightChars(digest.slice(10, 20))}`;
}
