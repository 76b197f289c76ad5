import type { Order, Rider } from '../../foundation/records/orderRecords';
import { type GpsFix, parseFleetNode } from './fleetNode';
import { buildFleetPartners, lastFix, orderPosition, seenAgo } from './fleetPartners';

const NOW = Date.parse('2026-03-05T12:00:00Z');
const MINUTE = 60_000;

const rider = (id: number, more: Partial<Rider> = {}): Rider => ({
  id,
  name: `Rider ${id}`,
  phone: '9850000000',
  status: 'active',
  is_online: true,
  ...more,
});
const fix = (ago: number, more: object = {}): GpsFix =>
  parseFleetNode({ 1: { lat: 18.5, lng: 73.8, last_updated: ago && NOW - ago, ...more } })[1]!;
const order = (id: number, rider_id: number, status = 'out_for_delivery') =>
  ({ id, delivery_boy_id: rider_id, status }) as Order;

const see = (known: Partial<Parameters<typeof buildFleetPartners>[0]>) =>
  buildFleetPartners({ riders: [], fixes: {}, orders: [], now: NOW, ...known });

test('the newer of two positions counts, and the riders’ app if both are equally old', () => {
  const heard = { last_lat: 18.6, last_lng: 73.9, last_location_ms: NOW - MINUTE };
  const riders = [
    rider(1, heard),
    rider(2, heard),
    rider(3, heard),
    rider(4),
    rider(5, { ...heard, last_lat: 0 }),
  ];
  const fixes = { 1: fix(2 * MINUTE), 2: fix(MINUTE), 5: fix(0) };
  const found = see({ riders, fixes }).map((one) => [one.id, lastFix(one, fixes)?.source, one.freshness]);
  expect(found.toSorted()).toEqual([
    [1, 'server', 'live'],
    [2, 'app', 'live'],
    [3, 'server', 'live'],
    [4, undefined, 'lost'],
    // Rider 5 has a position of unknown age.
    [5, 'app', 'lost'],
  ]);
});

test('delivering riders come first and offline ones last; a new position does not change the order', () => {
  const riders = [1, 2, 3, 4, 5, 6].map((id) => rider(id));
  const fixes = {
    1: fix(5 * MINUTE),
    2: fix(4 * MINUTE),
    3: fix(MINUTE),
    4: fix(5 * MINUTE - 1),
    5: fix(9 * MINUTE),
    6: fix(-MINUTE),
  };
  const orders = [order(71, 4), order(72, 4, 'preparing'), order(73, 3, 'preparing'), order(74, 1)];
  const partners = see({ riders, fixes, orders });
  expect(partners.map(({ id, status, freshness }) => [id, status, freshness])).toEqual([
    [4, 'delivering', 'live'],
    [2, 'standby', 'live'],
    [3, 'standby', 'live'],
    [6, 'standby', 'live'],
    [1, 'offline', 'stale'],
    [5, 'offline', 'stale'],
  ]);
  expect(partners[0]!.orders.map(({ id }) => id)).toEqual([71, 72]);
  const later = see({ riders, orders, fixes: { ...fixes, 3: fix(0.1) } });
  expect(later.map(({ id }) => id)).toEqual(partners.map(({ id }) => id));
});

test('colours follow the riders’ ids; riders whom only the app knows are listed too', () => {
  const riders = [rider(7), rider(3), rider(12)];
  const fixes = { 0: fix(1), 21: fix(1, { is_online: 1, rider_name: 'Ravi' }), 40: fix(1), new: fix(1) };
  const partners = see({ riders, fixes });
  const of = (wanted: number) => partners.find(({ id }) => id === wanted)!;
  const palette = [3, 7, 12].map((id) => of(id).color);
  expect(new Set(palette).size).toBe(3);
  expect(of(21)).toMatchObject({ name: 'Ravi', phone: '', onShift: true, color: palette[0] });
  expect(of(40)).toMatchObject({ name: 'Partner #40', onShift: false });
  expect(partners).toHaveLength(5);
});

test.each<[Partial<Order>, object | null]>([
  [
    { lat: 18.5, lng: 73.8 },
    { lat: 18.5, lng: 73.8 },
  ],
  [
    { lat: 0, lng: 73.8, delivery_address: 'Gate 2, 10.123, 20.456' },
    { lat: 10.123, lng: 20.456 },
  ],
  [{ delivery_address: 'Plot 10.12, 20.45' }, null],
  [{ delivery_address: 'Bill 118.500, 73.800' }, null],
])('the door of %j is at %j', (found, door) => {
  expect(orderPosition(found as Order)).toEqual(door);
});

test.each([
  [-5, 'Just now (Live)'],
  [9, 'Just now (Live)'],
  [10, '10s ago'],
  [60, '1m ago'],
  [3600, '1h ago'],
  [47 * 3600, '47h ago'],
  [48 * 3600, '2d ago'],
])('%d seconds are %s', (seconds, text) => {
  expect(seenAgo(NOW - seconds * 1000, NOW)).toBe(text);
  expect(seenAgo(0, NOW)).toBe('Never');
});
