import type { Order } from './orderRecords';

type Payment = Pick<Order, 'total_amount' | 'payment_status'> &
  Partial<Pick<Order, 'payment_mode' | 'advance_amount'>>;

const modeOf = ({ payment_mode }: Pick<Payment, 'payment_mode'>): string =>
  (payment_mode ?? '').toUpperCase();

/** It stands in the customer's account and is settled there. */
export const isOnCredit = (order: Pick<Payment, 'payment_status' | 'payment_mode'>): boolean =>
  order.payment_status !== 'paid' && modeOf(order).includes('CREDIT');

/** What was paid of an order that is still to be paid in full. */
export const paidAhead = (order: Payment): number =>
  order.payment_status !== 'paid' && modeOf(order) === 'PARTIAL'
    ? Math.min(order.advance_amount ?? 0, order.total_amount)
    : 0;

const openAmount = (order: Payment): number =>
  order.payment_status === 'paid' ? 0 : order.total_amount - paidAhead(order);

/** What a rider collects at the door, in rupees. Asked there, a customer with an account would pay twice. */
export const amountToCollect = (order: Payment): number => (isOnCredit(order) ? 0 : openAmount(order));

const PAID_BEFOREHAND = ['ONLINE', 'UPI', 'CARD', 'WALLET'];

/**
 * What the counter takes when a customer fetches an order. The news of an online payment often comes
 * later than the customer, so only one that is known to have failed is asked for again.
 */
export const pickupDue = (order: Payment): number =>
  PAID_BEFOREHAND.includes(modeOf(order)) && order.payment_status !== 'failed' ? 0 : openAmount(order);
