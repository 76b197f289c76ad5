import { isOrderFinished, type Order, type OrderItem } from '../../foundation/records/orderRecords';
import type { UnavailableResult } from '../steps/orderWrites';
import { exactRupees } from './exactRupees';

/** Whether the line is a catalogue product. Only products can be out of stock. */
export const isProductLine = ({ product_id }: OrderItem): boolean => product_id > 0;

/** Whether items can still be removed from the order. If it already has a bill, the bill is corrected instead. */
export const canMarkOutOfStock = (order: Order): boolean =>
  !order.bill_id && ['website', 'whatsapp'].includes(order.channel) && !isOrderFinished(order);

/** Whether the order would have no products left, which cancels it. */
export const wouldEmptyOrder = (lines: OrderItem[], available: number): boolean =>
  available === 0 && lines.filter(isProductLine).length === 1;

/** Tells staff the result of removing items: the new total, the refund, and whether the customer was told. */
export function outOfStockResultText(result: UnavailableResult, wantsNotice: boolean): string {
  const { cancelled, newTotal, oldTotal, refund, notified, notifyNote } = result;
  // Not every back office tells the result.
  if (!cancelled && !oldTotal) return '';
  return [
    cancelled
      ? 'Order cancel ho gaya (sab items khatam).'
      : `Naya total ${exactRupees(newTotal)} (pehle ${exactRupees(oldTotal)}).`,
    refund && `Refund ${exactRupees(refund.amount)} ki request owner ko gayi.`,
    wantsNotice &&
      (notified ? 'Customer ko WhatsApp pe bata diya.' : `Customer ko message NAHI gaya: ${notifyNote}`),
  ]
    .filter(Boolean)
    .join('\n');
}
