import { addFailure } from '../../foundation/alerts/alertStore';
import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { hasPassed, type OrderStatus } from '../../foundation/records/orderRecords';
import { inTurn } from '../../foundation/turns/inTurn';
import { fetchOrdersNow } from '../ordersClient';

/** They are told in their order. */
const next = inTurn();

/** Whether the order has the step behind it: it was taken here although nobody answered, or by a colleague. */
async function isTaken({ record, body }: OutboxJob): Promise<boolean> {
  const { status } = body as { status?: OrderStatus };
  const orders = await fetchOrdersNow().catch(() => []);
  const order = orders.find(({ id }) => record === `order ${id}`);
  if (!order || !status || order.status === 'cancelled') return false;
  return order.status === status || hasPassed(order, status);
}

/**
 * A step that was taken without a connection and refused later leaves no other trace. Whoever took it may
 * have handed the bag over since, and often several are refused at once.
 */
outbox.subscribe((event) => {
  if (event.type !== 'refused' || !event.job.dropOnRefusal || event.job.page !== 'orders') return;
  void next(async () => {
    if (!(await isTaken(event.job))) addFailure('Status Error', `${event.job.label}: ${event.error}`);
  });
});
