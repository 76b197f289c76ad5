import {
  isFinished,
  isWaiting,
  type Order,
  type OrderChannel,
  type OrderStatus,
  receiverOf,
} from '../../foundation/records/orderRecords';
import { hasNumber, soughtNumbers } from '../../foundation/texts/soughtNumbers';

/** Which orders the board lists. */
export type Bucket =
  'active' | 'pending' | 'preparing' | 'ready' | 'out_for_delivery' | 'delivered' | 'bookings';

export type BoardFilter = {
  bucket: Bucket;
  channel: OrderChannel | 'all';
  /** Only what the person packs or has packed. */
  onlyMine: boolean;
  search: string;
};

type Test = (order: Order) => boolean;

const inStatus =
  (...statuses: OrderStatus[]): Test =>
  ({ status }) =>
    statuses.includes(status);

const BUCKETS: Record<Bucket, Test> = {
  active: (order) => !isFinished(order),
  pending: isWaiting,
  preparing: inStatus('preparing'),
  ready: inStatus('ready'),
  out_for_delivery: inStatus('out_for_delivery'),
  delivered: inStatus('delivered', 'picked_up'),
  bookings: () => false,
};

const isWithPerson = ({ assigned_to, accepted_by }: Order, staffId: number): boolean =>
  !!staffId && (assigned_to === staffId || accepted_by === staffId);

export function countOrders(orders: readonly Order[], staffId: number) {
  const count = (test: Test): number => orders.filter(test).length;
  const pending = count(BUCKETS.pending);
  const preparing = count(BUCKETS.preparing);
  const ready = count(BUCKETS.ready);
  const out = count(BUCKETS.out_for_delivery);
  return {
    pending,
    preparing,
    ready,
    out,
    delivered: count(BUCKETS.delivered),
    active: pending + preparing + ready + out,
    mine: count((order) => isWithPerson(order, staffId)),
  };
}

export type BoardCounts = ReturnType<typeof countOrders>;

/** How many open orders each person has, the busiest first, and how many have nobody. */
export function staffLoad(orders: readonly Order[]): {
  people: { name: string; orders: number }[];
  unclaimed: number;
} {
  const loads = new Map<string, number>();
  for (const { assigned_staff_name: name = '' } of orders.filter(BUCKETS.active))
    loads.set(name, (loads.get(name) ?? 0) + 1);
  const unclaimed = loads.get('') ?? 0;
  loads.delete('');
  const people = [...loads].map(([name, count]) => ({ name, orders: count }));
  return { people: people.sort((one, other) => other.orders - one.orders), unclaimed };
}

function isFound(order: Order, text: string): boolean {
  const { id, order_no, customer_name, customer_mobile, delivery_address = '' } = order;
  const { name = '', mobile = '' } = receiverOf(order) ?? {};
  return (
    [customer_mobile, mobile].some((one) => hasNumber(one, soughtNumbers(text))) ||
    [String(id), order_no, customer_name, customer_mobile, name, mobile, delivery_address].some((part) =>
      part.toLowerCase().includes(text),
    )
  );
}

/** The orders that pass a filter, in the back office's order. */
export function listedOrders(
  orders: readonly Order[],
  { bucket, channel, onlyMine, search }: BoardFilter,
  staffId: number,
): Order[] {
  const text = search.trim().toLowerCase();
  return orders.filter(
    (order) =>
      (channel === 'all' || order.channel === channel) &&
      BUCKETS[bucket](order) &&
      (!onlyMine || !staffId || isWithPerson(order, staffId)) &&
      (!text || isFound(order, text)),
  );
}
