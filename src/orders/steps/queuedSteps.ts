import { getCached, patchCached } from '../../foundation/offline/cache';
import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { getUser } from '../../foundation/session/session';
import type { StaffUser } from '../../foundation/session/staffRecord';
import { hasPassed, type Order, type Rider } from '../../foundation/records/orderRecords';
import type { OrderDetail } from '../ordersClient';
import type { PackingOrder } from '../packing/packingBoard';
import type { StepBody } from './orderSteps';

const STEP = /^\/orders\/(\d+)\/(status|assign)$/;

const orderOf = ({ route = '' }: OutboxJob): number => Number(STEP.exec(route)?.[1]);

/** Steps of orders that the back office has not heard of yet, the oldest first. */
const waitingJobs = async (): Promise<OutboxJob[]> =>
  (await outbox.list()).filter((job) => job.status === 'pending' && orderOf(job));

/** Any record of an order: the lists and the packers' board each have one of their own. */
type Movable = Pick<Order, 'id' | 'status' | 'packing_started_at'>;
type Change = <T extends Movable>(order: T) => T;

/** An order as it will be once the job is sent. Whatever has passed the step meanwhile stays as it is. */
function withStep<T extends Movable>(order: T, job: OutboxJob, user: StaffUser | null, riders: Rider[]): T {
  const { status, rider_id: riderId, packs } = job.body as Partial<StepBody> & { rider_id?: number };
  if (!status) {
    const rider = riders.find(({ id }) => id === Number(riderId));
    return {
      ...order,
      delivery_boy_id: Number(riderId),
      rider_name: rider?.name ?? 'Rider (assigned offline)',
      // With the number of whoever had the order before, its details would go to them.
      rider_mobile: rider?.phone || undefined,
    };
  }
  if (hasPassed(order, status)) return order;
  const holder = Number(job.salesman_id);
  const isOurs = Number(user?.salesman_id) === holder;
  if (status !== 'preparing' || !holder) return { ...order, status };
  return {
    ...order,
    status,
    accepted_by: holder,
    assigned_to: packs === false ? 0 : holder,
    // The step of a colleague who has left the phone is not ours, and their name is not known here.
    assigned_staff_name: isOurs ? user?.username || 'You' : '',
    // Whoever takes it over does not make its customer wait anew.
    packing_started_at: order.packing_started_at || new Date(job.createdAt).toISOString(),
  };
}

/**
 * What waits on the phone, to be laid over what the back office says. Take it before asking and again,
 * with the first, when the answer is in: steps that were sent in between may be missing in both.
 */
export async function queuedSteps(earlier: Change = (order) => order): Promise<Change> {
  const jobs = await waitingJobs();
  if (!jobs.length) return earlier;
  const user = await getUser();
  const riders = (await getCached<Rider[]>('orders/riders'))?.data ?? [];
  return (order) =>
    jobs
      .filter((job) => orderOf(job) === order.id)
      .reduce((after, job) => withStep(after, job, user, riders), earlier(order));
}

/** Puts what waits into the phone's copies, which answer without a connection. */
export async function markInCopies(orderId: number): Promise<void> {
  const change = await queuedSteps();
  await patchCached<Order[]>('orders/list', (orders) => orders.map((order) => change(order)));
  await patchCached<PackingOrder[]>('orders/packing-board', (orders) => orders.map((order) => change(order)));
  await patchCached<OrderDetail>(`orders/detail/${orderId}`, (detail) => ({
    ...detail,
    order: change(detail.order),
  }));
}
