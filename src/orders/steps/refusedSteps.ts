import { addFailure } from '../../foundation/alerts/alertStore';
import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { hasPassed } from '../../foundation/records/orderRecords';
import { getUser } from '../../foundation/session/session';
import { getToken } from '../../foundation/session/token';
import { whileSignedIn } from '../../foundation/session/whileSignedIn';
import { inTurn } from '../../foundation/turns/inTurn';
import { packerOf } from '../orderFacts';
import { askForOrder } from '../ordersClient';
import type { StepBody } from './orderSteps';

/** They are told in their order. */
const next = inTurn();

const STEP = /^\/orders\/(\d+)\/status$/;

const stepIn = ({ route = '', body }: OutboxJob) => ({
  orderId: Number(STEP.exec(route)?.[1]),
  ...(body as Partial<StepBody>),
});

/**
 * Whether the order has the step behind it: it was taken here although nobody answered, or by a colleague. One that a
 * colleague has begun to pack meanwhile, or was paid for, would go into two bags or two tills.
 */
async function isTaken(job: OutboxJob): Promise<boolean> {
  const { orderId, status, collected_via: via, packs } = stepIn(job);
  const { order } = await askForOrder(orderId).catch(() => ({ order: undefined }));
  if (!order || !status || order.status === 'cancelled') return false;
  if (status === 'preparing' && packs !== false) return packerOf(order).id === Number(job.salesman_id);
  if (status === 'delivered' && via && via !== 'paid') return order.payment_mode.toLowerCase() === via;
  return order.status === status || hasPassed(order, status);
}

async function tellRefusal(job: OutboxJob): Promise<void> {
  const { collected_via: via } = stepIn(job);
  const isOurs = String((await getUser())?.salesman_id) === String(job.salesman_id);
  const lines = [
    `${job.label}: ${job.lastError}`,
    // Whoever has the phone by now knows nothing of it, and the order may stand packed beside them.
    !isOurs && job.asker && `${job.asker} ne is phone par kiya tha.`,
    (via === 'cash' || via === 'upi') && 'Jo paisa liya hai, use Payment In mein likhwaiye.',
  ];
  await addFailure('Status Error', lines.filter(Boolean).join('\n'));
}

/**
 * A step that was taken without a connection and refused later leaves no other trace. Whoever took it may
 * have handed the bag over since, and often several are refused at once. So each stays in the list until it is told.
 */
const tellRefused = (): Promise<void> =>
  next(async () => {
    for (const job of await outbox.list()) {
      if (job.status !== 'failed' || !stepIn(job).orderId) continue;
      const isDone = await isTaken(job);
      // Whoever has signed out meanwhile hears nothing any more: the next one does.
      if (!(await getToken())) return;
      if (!isDone) await tellRefusal(job);
      await outbox.discard(job.id);
    }
  });

outbox.subscribe((event) => {
  if (event.type === 'refused') void tellRefused();
});

whileSignedIn(() => {
  // The app may have been closed before it could tell.
  void tellRefused();
  return () => {};
});
