import { isFinished, type Order, type OrderItem } from '../../foundation/records/orderRecords';
import type { UnavailableResult } from '../steps/orderWrites';
import { exactRupees } from './exactRupees';

/** Lines of the catalogue: only these can be out of stock. */
export const isGoods = ({ product_id }: OrderItem): boolean => product_id > 0;

/** Whether goods can still be taken out of an order. One with a bill is corrected by its bill. */
export const canLoseGoods = (order: Order): boolean =>
  !order.bill_id && ['website', 'whatsapp'].includes(order.channel) && !isFinished(order);

/** Whether an order ends when nothing is left of a line. */
export const isLastGoods = (lines: OrderItem[], available: number): boolean =>
  available === 0 && lines.filter(isGoods).length === 1;

/** What came of taking goods out, line by line. */
export function unavailableText(result: UnavailableResult, wantsNotice: boolean): string {
  const { cancelled, newTotal, oldTotal, refund, notified, notifyNote } = result;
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
