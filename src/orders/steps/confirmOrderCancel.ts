import { withSoftTimeout } from '../../foundation/turns/withSoftTimeout';
import { isOrderFinished } from '../../foundation/records/orderRecords';
import { fetchFreshOrder } from '../ordersClient';
import { confirmOrderChange, type MakeChangeQuestion } from './confirmOrderChange';
import type { DisplayedOrder } from './orderProgressNote';

const LOOK_MS = 4000;

/**
 * Asks before an order is cancelled. The order is loaded first, because an order that has been delivered meanwhile
 * must not be cancelled and refunded. If the page already showed it as delivered, the back office decides.
 */
export async function confirmOrderCancel(listed: DisplayedOrder, ask: MakeChangeQuestion): Promise<boolean> {
  const { id } = listed.order;
  const now = await withSoftTimeout(LOOK_MS, fetchFreshOrder(id)).catch(() => undefined);
  return confirmOrderChange(now ?? listed, (progress, order) => {
    if (!isOrderFinished(order)) return ask(progress, order);
    const back =
      order.status !== 'cancelled' &&
      '\n\nWhat the customer brings back is booked with Return Items on its bill.';
    const message = progress + (back || '');
    if (order.status === listed.order.status) return ask(message, order);
    return { title: `#${id} cannot be cancelled`, message, answers: {}, leave: 'OK' };
  });
}
