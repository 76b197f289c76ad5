import type { Order } from '../foundation/records/orderRecords';

type Payment = Pick<Order, 'total_amount' | 'payment_status'> &
  Partial<Pick<Order, 'payment_mode' | 'advance_amount'>>;

const modeOf = ({ payment_mode }: Payment): string => (payment_mode ?? '').toUpperCase();

/** What a rider collects at the door, in rupees: everything but what was paid ahead. */
export function amountToCollect(order: Payment): number {
  if (order.payment_status === 'paid') return 0;
  const ahead = modeOf(order) === 'PARTIAL' ? (order.advance_amount ?? 0) : 0;
  return Math.max(0, (order.total_amount ?? 0) - ahead);
}

const PAID_BEFOREHAND = ['ONLINE', 'UPI', 'CARD', 'WALLET'];

/**
 * What the counter takes when a customer fetches an order. The news of an online payment often comes
 * later than the customer, so only one that is known to have failed is asked for again.
 */
export const pickupDue = (order: Payment): number =>
  PAID_BEFOREHAND.includes(modeOf(order)) && order.payment_status !== 'failed' ? 0 : amountToCollect(order);
