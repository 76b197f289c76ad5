import { getCached, setCached } from '../foundation/offline/cache';
import { outbox, type OutboxJob } from '../foundation/offline/outbox';
import { getUser } from '../foundation/session/session';
import type { Order, OrderStatus, Rider } from './orderRecords';
import type { OrderDetail } from './ordersClient';

/** Steps of orders that wait on the phone, the oldest first. */
type QueuedStep = { orderId: number; job: OutboxJob };

const STEP = /^\/orders\/(\d+)\/(status|assign)$/;

async function queuedSteps(): Promise<QueuedStep[]> {
  return (await outbox.list()).flatMap((job) => {
    const orderId = job.status === 'pending' && STEP.exec(job.route ?? '')?.[1];
    return orderId ? [{ orderId: Number(orderId), job }] : [];
  });
}

export const hasQueuedStep = async (orderId: number): Promise<boolean> =>
  (await queuedSteps()).some((step) => step.orderId === orderId);

/** What the back office will make of the order once it hears of the step. */
async function changeBy({ body, createdAt, salesman_id }: OutboxJob): Promise<Partial<Order>> {
  const { status, rider_id: riderId } = body as { status?: OrderStatus; rider_id?: number };
  if (!status) {
    const riders = (await getCached<Rider[]>('orders/riders'))?.data;
    const rider = riders?.find(({ id }) => id === Number(riderId));
    return { rider_name: rider?.name ?? 'Rider (assigned offline)' };
  }
  if (status !== 'preparing' || !salesman_id) return { status };
  const user = await getUser();
  const isOurs = String(user?.salesman_id) === String(salesman_id);
  return {
    status,
    accepted_by: Number(salesman_id),
    assigned_to: Number(salesman_id),
    assigned_staff_name: (isOurs && user?.username) || 'You',
    packing_started_at: new Date(createdAt).toISOString(),
  };
}

/** The orders as staff left them: what the back office has not heard of yet is not undone by its answers. */
export async function withQueuedSteps(orders: Order[]): Promise<Order[]> {
  const changes = new Map<number, Partial<Order>>();
  for (const { orderId, job } of await queuedSteps())
    changes.set(orderId, { ...changes.get(orderId), ...(await changeBy(job)) });
  if (!changes.size) return orders;
  return orders.map((order) => (changes.has(order.id) ? { ...order, ...changes.get(order.id) } : order));
}

/** Puts what waits into the phone's copies, which answer without a connection. */
export async function markInCopies(orderId: number): Promise<void> {
  const list = await getCached<Order[]>('orders/list');
  if (list) await setCached('orders/list', await withQueuedSteps(list.data));
  const key = `orders/detail/${orderId}`;
  const detail = await getCached<OrderDetail>(key);
  if (!detail) return;
  const [order] = await withQueuedSteps([detail.data.order]);
  await setCached(key, { ...detail.data, order });
}
