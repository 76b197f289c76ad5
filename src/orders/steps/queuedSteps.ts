import { getCached, patchCached } from '../../foundation/offline/cache';
import { outbox, type OutboxJob } from '../../foundation/offline/outbox';
import { getUser } from '../../foundation/session/session';
import type { StaffUser } from '../../foundation/session/staffRecord';
import { isPastStatus, type Order, type Rider } from '../../foundation/records/orderRecords';
import type { OrderDetail } from '../ordersClient';
import type { PackingOrder } from '../packing/packingBoard';
import type { StepBody } from './orderSteps';

const STEP = /^\/orders\/(\d+)\/(status|assign)$/;

const orderIdOf = ({ route = '' }: OutboxJob): number => Number(STEP.exec(route)?.[1]);

/** Order steps that have not reached the back office yet, the oldest first. */
const waitingJobs = async (): Promise<OutboxJob[]> =>
  (await outbox.list()).filter((job) => job.status === 'pending' && orderIdOf(job));

/** The fields that orders have in common in the lists and on the packing board. */
type OrderLike = Pick<Order, 'id' | 'status' | 'packing_started_at'>;
type OrderUpdate = <T extends OrderLike>(order: T) => T;

/** The order as it will be once the job has been sent. It stays as it is if it is already past that step. */
function withStep<T extends OrderLike>(order: T, job: OutboxJob, user: StaffUser | null, riders: Rider[]): T {
  const { status, rider_id: riderId, packs } = job.body as Partial<StepBody> & { rider_id?: number };
  if (!status) {
    const rider = riders.find(({ id }) => id === Number(riderId));
    return {
      ...order,
      delivery_boy_id: Number(riderId),
      rider_name: rider?.name ?? 'Rider (assigned offline)',
      // Not the previous rider's number, because the order's details would be sent there.
      rider_mobile: rider?.phone || undefined,
    };
  }
  if (isPastStatus(order, status)) return order;
  const holder = Number(job.salesman_id);
  const isOurs = Number(user?.salesman_id) === holder;
  if (status !== 'preparing' || !holder) return { ...order, status };
  return {
    ...order,
    status,
    accepted_by: holder,
    assigned_to: packs === false ? 0 : holder,
    // If a colleague took the step and then signed out, their name is not known here.
    assigned_staff_name: isOurs ? user?.username || 'You' : '',
    // Taking an order over does not restart the customer's waiting time.
    packing_started_at: order.packing_started_at || new Date(job.createdAt).toISOString(),
  };
}

/**
 * Returns a function that applies the steps queued on this phone to an order from the back office. When requesting
 * orders, call this before the request, and again with the first result (`earlier`) after the response: a step that was
 * sent in between is no longer queued, but may still be missing from the response.
 */
export async function loadQueuedStepsPatch(earlier: OrderUpdate = (order) => order): Promise<OrderUpdate> {
  const jobs = await waitingJobs();
  if (!jobs.length) return earlier;
  const user = await getUser();
  const riders = (await getCached<Rider[]>('orders/riders'))?.data ?? [];
  return (order) =>
    jobs
      .filter((job) => orderIdOf(job) === order.id)
      .reduce((after, job) => withStep(after, job, user, riders), earlier(order));
}

/** Applies queued steps to the phone's cached copies, which are shown offline. */
export async function patchCachedOrders(orderId: number): Promise<void> {
  const applyQueued = await loadQueuedStepsPatch();
  await patchCached<Order[]>('orders/list', (orders) => orders.map((order) => applyQueued(order)));
  await patchCached<PackingOrder[]>('orders/packing-board', (orders) =>
    orders.map((order) => applyQueued(order)),
  );
  await patchCached<OrderDetail>(`orders/detail/${orderId}`, (detail) => ({
    ...detail,
    order: applyQueued(detail.order),
  }));
}
