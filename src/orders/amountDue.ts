import { isFinished, type Order } from '../foundation/records/orderRecords';
import { rupees } from '../foundation/texts/amounts';

type Payment = Pick<Order, 'total_amount' | 'payment_status'> &
  Partial<Pick<Order, 'payment_mode' | 'advance_amount'>>;

const modeOf = ({ payment_mode }: Pick<Payment, 'payment_mode'>): string =>
  (payment_mode ?? '').toUpperCase();

const isUdhaar = (order: Pick<Payment, 'payment_mode'>): boolean => modeOf(order).includes('CREDIT');

/** What was not paid ahead, in rupees. */
export function leftToPay(order: Payment): number {
  if (order.payment_status === 'paid') return 0;
  const ahead = modeOf(order) === 'PARTIAL' || isUdhaar(order) ? (order.advance_amount ?? 0) : 0;
  return Math.max(0, (order.total_amount ?? 0) - ahead);
}

/** What a rider collects at the door: udhaar goes to the customer's account, where it would be asked for again. */
export const amountToCollect = (order: Payment): number => (isUdhaar(order) ? 0 : leftToPay(order));

const PAID_BEFOREHAND = ['ONLINE', 'UPI', 'CARD', 'WALLET'];

/**
 * What the counter takes when a customer fetches an order. The news of an online payment often comes
 * later than the customer, so only one that is known to have failed is asked for again.
 */
export const pickupDue = (order: Payment): number =>
  PAID_BEFOREHAND.includes(modeOf(order)) && order.payment_status !== 'failed' ? 0 : amountToCollect(order);

/** What was paid ahead: all of it, an advance, or nothing. */
export const paidAhead = (order: Payment): number => order.total_amount - leftToPay(order);

/** How an order is paid, the same word on every page. What was taken at the door is still to be handed in. */
export function paymentLabel(
  order: Pick<Order, 'payment_status' | 'payment_mode' | 'status'>,
): 'PREPAID' | 'CASH LIYA' | 'UDHAAR' | 'COD' {
  const { payment_status, payment_mode } = order;
  if (payment_status === 'paid')
    return isFinished(order) && /cod|cash/i.test(payment_mode) ? 'CASH LIYA' : 'PREPAID';
  return isUdhaar(order) ? 'UDHAAR' : 'COD';
}

/** How an order is paid, with what is left to pay where that is not the whole amount. */
export function paymentText(order: Order): string {
  const label = paymentLabel(order);
  const due = leftToPay(order);
  return due > 0 && due < order.total_amount ? `${label} ${rupees(due)}` : label;
}
