import { unlessSlow } from '../../foundation/turns/unlessSlow';
import { isFinished } from '../../foundation/records/orderRecords';
import { readOrderNow } from '../ordersClient';
import { type AskToChange, mayChange } from './mayChange';
import type { SeenOrder } from './standing';

const LOOK_MS = 4000;

/**
 * Asks before an order is cancelled. Whoever reads that gives the customer's money back, so already the first question
 * is about the order as it is now: one that has arrived meanwhile stays delivered. Whether one that was seen as delivered
 * can be cancelled is for the back office to say.
 */
export async function mayCancel(listed: SeenOrder, ask: AskToChange): Promise<boolean> {
  const { id } = listed.order;
  const now = await unlessSlow(LOOK_MS, readOrderNow(id)).catch(() => undefined);
  return mayChange(now ?? listed, (standing, order) => {
    if (!isFinished(order)) return ask(standing, order);
    const back =
      order.status !== 'cancelled' &&
      '\n\nWhat the customer brings back is booked with Return Items on its bill.';
    const message = standing + (back || '');
    if (order.status === listed.order.status) return ask(message, order);
    return { title: `#${id} cannot be cancelled`, message, answers: {}, leave: 'OK' };
  });
}
