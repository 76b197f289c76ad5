import { isFinished, type Order } from '../foundation/records/orderRecords';
import { rupees } from '../foundation/texts/amounts';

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

/** What was paid ahead: all of it, an advance, or nothing. */
export const paidAhead = (order: Payment): number => order.total_amount - amountToCollect(order);

/** How an order is paid, the same word on every page. What was taken at the door is still to be handed in. */
export function paymentLabel(
  order: Pick<Order, 'payment_status' | 'payment_mode' | 'status'>,
): 'PREPAID' | 'CASH LIYA' | 'UDHAAR' | 'COD' {
  const { payment_status, payment_mode } = order;
  if (payment_status === 'paid')
    return isFinished(order) && /cod|cash/i.test(payment_mode) ? 'CASH LIYA' : 'PREPAID';
  return /credit/i.test(payment_mode) ? 'UDHAAR' : 'COD';
}

/** How an order is paid, with what is to be collected where that is not the whole amount. */
export function paymentText(order: Order): string {
  const label = paymentLabel(order);
  const due = amountToCollect(order);
  return due > 0 && due < order.total_amount ? `${label} ${rupees(due)}` : label;
}
