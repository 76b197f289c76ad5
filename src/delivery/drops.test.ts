import type { Row } from '../foundation/records/rows';
import { mapOrderRow } from '../foundation/records/orderRecords';
import { blankDrop, type Drop, dropFromOrder, ordersWaitingForRider, placeCorrection } from './drops';
import { pinStatus } from './pinStatus';

const order = (change: Row = {}) =>
  mapOrderRow({
    id: 7200,
    order_no: 'KVR-7200',
    status: 'ready',
    customer_id: 502,
    customer_name: 'Sunita Sharma',
    customer_mobile: '+91 98220 39595',
    delivery_address: '9, FC Road, Pune',
    lat: '18.5236',
    lng: '73.8413',
    total_amount: 1500,
    payment_mode: 'COD',
    created_at: '2026-10-02 10:00:00',
    ...change,
  });

test('an order becomes a drop with its customer, its pin and the amount due', () => {
  expect(dropFromOrder(order())).toMatchObject({
    id: 'o-7200',
    order_id: 7200,
    order_no: 'KVR-7200',
    customer_id: 502,
    customer_name: 'Sunita Sharma',
    customer_phone: '9822039595',
    delivery_address: '9, FC Road, Pune',
    lat: 18.5236,
    lng: 73.8413,
    location_source: 'manual',
    amount_to_collect: 1500,
    payment_mode: 'Cash',
  });
});

test.each<[string, Row, Partial<Drop>]>([
  [
    'an advance is not collected again',
    { payment_mode: 'PARTIAL', advance_amount: 400 },
    { amount_to_collect: 1100 },
  ],
  [
    'a paid one collects nothing',
    { payment_status: 'Paid' },
    { amount_to_collect: 0, payment_mode: 'Prepaid' },
  ],
  [
    'udhaar is not paid, and not collected either',
    { payment_mode: 'CREDIT' },
    { amount_to_collect: 0, payment_mode: 'Prepaid', isCredit: true },
  ],
  ['a failed payment is collected', { payment_status: 'failed' }, { amount_to_collect: 1500 }],
  [
    'a booking tells its rider the day',
    { scheduled_at: '2026-10-06 17:00:00', notes: 'Ring twice' },
    { notes: 'Tue, 6 Oct · 05:00 pm · Ring twice' },
  ],
  ['half a pin is none', { lat: 0 }, { lat: undefined, lng: undefined }],
  [
    'a gift goes to its receiver, who learns no price',
    { receiver_name: 'Maria', receiver_mobile: '9811111111' },
    {
      customer_id: undefined,
      customer_name: 'Maria',
      customer_phone: '9811111111',
      notes: 'Gift from Sunita Sharma — no price slip',
    },
  ],
])('%s', (_name, change, expected) => {
  expect({ lat: undefined, lng: undefined, ...dropFromOrder(order(change)) }).toMatchObject(expected);
});

const NEW_PIN = { lat: 18.5601, lng: 73.8077 };
const NO_PIN = { lat: null, lng: null };
const FOUND = { lat: 18.52, lng: 73.84, location_source: 'geocoded' } as const;

test.each<[string, before: Row, planned: Partial<Drop>, now: Row, sent: Partial<Drop>]>([
  [
    'a new address comes with its pin',
    {},
    {},
    { delivery_address: '3, Aundh', ...NEW_PIN },
    { delivery_address: '3, Aundh', ...NEW_PIN, location_source: 'manual' },
  ],
  [
    'the old pin does not stay at a new address',
    {},
    {},
    { delivery_address: '3, Aundh', ...NO_PIN },
    { delivery_address: '3, Aundh', lat: undefined, lng: undefined },
  ],
  [
    'the old pin does not stay at a new address, even if the back office leaves it there',
    {},
    {},
    { delivery_address: '3, Aundh' },
    { delivery_address: '3, Aundh', lat: undefined, lng: undefined },
  ],
  [
    'the pin for which the customer was asked does not stay at a new address',
    NO_PIN,
    { ...NEW_PIN, location_source: 'whatsapp_gps' },
    { delivery_address: '3, Aundh', ...NEW_PIN },
    { delivery_address: '3, Aundh', lat: undefined, lng: undefined },
  ],
  [
    'a flat number leaves a pin that was set on the map',
    {},
    { ...FOUND, location_source: 'map_pin' },
    { delivery_address: 'Flat 5, 9, FC Road, Pune', ...NO_PIN },
    { delivery_address: 'Flat 5, 9, FC Road, Pune', ...FOUND, location_source: 'map_pin' },
  ],
  [
    'a landmark leaves the pin where it is',
    NO_PIN,
    FOUND,
    { delivery_address: '9, FC Road, Pune (Near Temple)', ...NO_PIN },
    { delivery_address: '9, FC Road, Pune (Near Temple)', ...FOUND },
  ],
  [
    'an exact pin replaces one that was looked up',
    NO_PIN,
    FOUND,
    NEW_PIN,
    { ...NEW_PIN, location_source: 'manual' },
  ],
])('%s', (_name, before, planned, now, sent) => {
  const drop = { ...dropFromOrder(order(before)), ...planned };
  const correction = placeCorrection(drop, order({ ...before, ...now }));
  expect(correction).toBeDefined();
  expect({ ...drop, ...correction }).toMatchObject(sent);
  expect(placeCorrection({ ...drop, ...correction }, order({ ...before, ...now }))).toBeUndefined();
});

/** Not every back office stores all decimals of a pin. */
const SHARED = { lat: 18.56010023, lng: 73.80770011, location_source: 'whatsapp_gps' } as const;

test.each<[string, before: Row, planned: Partial<Drop>, now: Row]>([
  ['was typed for the route', {}, { delivery_address: 'Flat 7, FC Road' }, { delivery_address: '3, Aundh' }],
  ['was set on the map, and the order has got a pin', {}, { ...FOUND, location_source: 'map_pin' }, NEW_PIN],
  ['was shared by the customer, and the order has got the same pin', NO_PIN, SHARED, NEW_PIN],
  [
    'was typed for an order that has only got the pin for which the customer was asked',
    { delivery_address: '', ...NO_PIN },
    { delivery_address: 'Flat 3, Sai Apartment', ...SHARED },
    { delivery_address: 'Karve Nagar', ...NEW_PIN },
  ],
  ['is missing in the list of orders', {}, {}, { delivery_address: null, ...NO_PIN }],
  ['was looked up', NO_PIN, FOUND, { lat: 0, lng: 0 }],
])('a place stays in the route if it %s', (_name, before, planned, now) => {
  expect(placeCorrection({ ...dropFromOrder(order(before)), ...planned }, order(now))).toBeUndefined();
});

test('lists orders that need a rider, packed ones first, then the earliest', () => {
  const rows: Row[] = [
    { id: 1, status: 'confirmed' },
    { id: 2, scheduled_at: '2026-10-02 17:00:00' },
    { id: 3 },
    { id: 4, status: 'preparing', fulfillment_type: 'whatsapp' },
    { id: 5, status: 'pending' },
    { id: 6, order_type: 'pickup' },
    { id: 7, delivery_boy_id: 21 },
    { id: 8, fulfillment_type: 'Courier' },
    { id: 9, fulfillment_type: 'EXPRESS' },
    { id: 10, status: 'out_for_delivery' },
  ];
  expect(ordersWaitingForRider(rows.map(order)).map(({ id }) => id)).toEqual([3, 2, 4, 1]);
});

const PIN = { lat: 18.5, lng: 73.8 };
test.each<[string, Partial<Drop>]>([
  ['Waiting for pin', { ...PIN, asked: {} }],
  ['No pin', { lat: 18.5, lng: 0 }],
  ['WhatsApp pin', { ...PIN, location_source: 'whatsapp_gps', order_id: 7200 }],
  ['Map pin', { ...PIN, location_source: 'map_pin' }],
  ['Saved pin', { ...PIN, location_source: 'customer_profile' }],
  ['Approx. pin', { ...PIN, location_source: 'geocoded' }],
  ['Order pin', { ...PIN, order_id: 7200 }],
  ['Pin set', PIN],
])('"%s"', (short, drop) => {
  expect(pinStatus({ ...blankDrop('m-1'), ...drop }).short).toBe(short);
});
