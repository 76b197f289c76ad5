import { unlessSlow } from '../../foundation/turns/unlessSlow';
import { isFinished } from '../../foundation/records/orderRecords';
import { readOrderNow } from '../ordersClient';
import { type AskToChange, mayChange } from './mayChange';
import type { SeenOrder } from './standing';

const LOOK_MS = 4000;

/**
 * Asks before an order is cancelled. Whoever confirms also refunds the customer, so the order is loaded first: one
 * that has been delivered meanwhile cannot be cancelled. If the page already showed it as delivered, the back office
 * decides.
 */
export async function mayCancel(listed: SeenOrder, ask: AskToChange): Promise<boolean> {
  const { id } = listed.order;
  const now = await unlessSlow(LOOK_MS, readOrderNow(id)).catch(() => undefined);
  return mayChange(now ?? listed, (progress, order) => {
    if (!isFinished(order)) return ask(progress, order);
    const back =
      order.status !== 'cancelled' &&
      '\n\nWhat the customer brings back is booked with Return Items on its bill.';
    const message = progress + (back || '');
    if (order.status === listed.order.status) return ask(message, order);
    return { title: `#${id} cannot be cancelled`, message, answers: {}, leave: 'OK' };
  });
}
