import type { Fault } from '../../backoffice/faults.ts';
import { getCached, setCached } from '../foundation/offline/cache';
import { NoAnswerError } from '../foundation/requests/failures';
import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import { clock } from '../platform/clock';
import { fetchOrderDetails, fetchOrders } from './ordersClient';

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await keepToken(office.tokenFor(3));
  await setCached('orders/list', [{ id: 1 }]);
  netStatus.markOnline();
});
afterEach(() => jest.restoreAllMocks());

const saved = async () => (await getCached<{ id: number }[]>('orders/list'))?.data.map(({ id }) => id);

test('loads the morning’s orders, newest first, or only the pending ones', async () => {
  const orders = await fetchOrders({ limit: 100 });
  expect(orders).toHaveLength(office.shop.orders.length);
  expect(orders[0]).toMatchObject({ id: 7200, customer_name: 'Sunita Sharma', payment_status: 'paid' });
  expect(orders[0]?.items?.[0]?.product_image).toContain('/media/uploads/products/');
  expect(await saved()).toEqual(orders.map(({ id }) => id));

  const waiting = await fetchOrders({ status: 'pending', limit: 20 });
  expect(waiting.map(({ id }) => id)).toEqual([7200, 7199, 7197]);
  expect((await fetchOrders({ search: 'annapurna' })).map(({ id }) => id)).toEqual([7186]);
});

test('offline, an order’s page includes what the board has loaded since', async () => {
  const order = office.shop.orders.find(({ status }) => status === 'out_for_delivery')!;
  const before = { ...order };
  const now = jest.spyOn(clock, 'now').mockReturnValue(Date.now());
  await fetchOrderDetails(order.id);
  const [first] = order.items;
  const packed = { packed_by: 4, packed_by_name: 'Kavita Joshi' };
  const moved = { delivery_address: '12, Baner Road, Pune 411045', lat: undefined, lng: undefined };
  Object.assign(order, { total_amount: 720, status: 'ready', items: [first], ...packed, ...moved });
  now.mockReturnValue(Date.now() + 60_000);
  await fetchOrders();
  office.faults.add({ kind: 'drop' });
  expect(await fetchOrderDetails(order.id)).toMatchObject({
    order: { total_amount: 720, status: 'ready', ...packed, ...moved },
    items: [{ product_name: first!.product_name }],
  });
  // Now the order's page is loaded after the board, so its own data is the newest.
  office.faults.clear();
  netStatus.markOnline();
  now.mockReturnValue(Date.now() + 120_000);
  order.total_amount = 460;
  await fetchOrderDetails(order.id);
  office.faults.add({ kind: 'drop' });
  expect((await fetchOrderDetails(order.id)).order).toMatchObject({ total_amount: 460 });
  Object.assign(order, before);
});

test.each<Fault>([
  { kind: 'refuse', error: 'Not today' },
  { kind: 'text', text: '{"success":true}' },
])('falls back to the JSON path if the form action returns no list: %j', async (fault) => {
  office.faults.add({ on: 'kq_get_orders', ...fault });
  expect(await fetchOrders({ limit: 2 })).toHaveLength(2);
});

test.each<[string, Fault[], string]>([
  [
    'two refusals',
    [
      { on: 'kq_get_orders', kind: 'refuse', error: 'Not today' },
      { on: '/orders', kind: 'refuse', error: 'Nor here' },
    ],
    'Nor here',
  ],
  ['a failing back office', [{ kind: 'status', status: 500 }], 'HTTP 500'],
  ['a text in place of a list', [{ kind: 'text', text: '{"success":true,"data":"Error"}' }], 'no list'],
  [
    'a lapsed sign-in, told in words alone',
    [{ on: 'kq_get_orders', kind: 'refuse', error: 'Invalid token' }],
    'Authentication expired. Please re-login.',
  ],
])('%s is not taken for an empty list, and the saved list stays', async (_, faults, message) => {
  for (const fault of faults) office.faults.add(fault);
  await expect(fetchOrders()).rejects.toThrow(message);
  expect(await saved()).toEqual([1]);
});

test('offline, the saved list is returned, but not for a request with a filter', async () => {
  office.faults.add({ kind: 'drop' });
  expect(await fetchOrders()).toEqual([{ id: 1 }]);
  await expect(fetchOrders({ status: 'pending' })).rejects.toThrow(NoAnswerError);
});

test('an order comes with its items and its history', async () => {
  const detail = await fetchOrderDetails(7196);
  expect(detail.order).toMatchObject({ id: 7196, status: 'preparing', assigned_staff_name: 'Suresh Patil' });
  expect(detail.items).toHaveLength(2);
  expect(detail.timeline.map(({ status }) => status)).toEqual(['pending', 'preparing']);
  await expect(fetchOrderDetails(1)).rejects.toThrow('Order not found');
});
