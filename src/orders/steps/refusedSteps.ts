import { addFailure } from '../../foundation/alerts/alertStore';
import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { hasPassed } from '../../foundation/records/orderRecords';
import { inTurn } from '../../foundation/turns/inTurn';
import { fetchOrdersNow } from '../ordersClient';
import type { StepBody } from './orderSteps';

/** They are told in their order. */
const next = inTurn();

/**
 * Whether the order has the step behind it: it was taken here although nobody answered, or by a colleague. One that a
 * colleague has begun to pack meanwhile, or was paid for, would go into two bags or two tills.
 */
async function isTaken({ record, body, salesman_id: by }: OutboxJob): Promise<boolean> {
  const { status, collected_via: via, packs } = body as Partial<StepBody>;
  const orders = await fetchOrdersNow().catch(() => []);
  const order = orders.find(({ id }) => record === `order ${id}`);
  if (!order || !status || order.status === 'cancelled') return false;
  if (status === 'preparing' && packs !== false)
    return (order.accepted_by || order.assigned_to) === Number(by);
  if (status === 'delivered' && via && via !== 'paid') return order.payment_mode.toLowerCase() === via;
  return order.status === status || hasPassed(order, status);
}

/**
 * A step that was taken without a connection and refused later leaves no other trace. Whoever took it may
 * have handed the bag over since, and often several are refused at once.
 */
outbox.subscribe((event) => {
  if (event.type !== 'refused' || !event.job.dropOnRefusal || event.job.page !== 'orders') return;
  void next(async () => {
    const { label, body } = event.job;
    const { collected_via: via } = body as Partial<StepBody>;
    const money = via && via !== 'paid' ? '\nJo paisa liya hai, use Payment In mein likhwaiye.' : '';
    if (!(await isTaken(event.job))) addFailure('Status Error', `${label}: ${event.error}${money}`);
  });
});
