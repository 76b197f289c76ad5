import type { Row } from '../foundation/records/rows';
import { mapOrderRow } from '../foundation/records/orderRecords';
import { blankDrop, type Drop, dropFromOrder, newPlaceOf, ordersWaitingForRider } from './drops';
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
const ELSEWHERE = { delivery_address: '3, Aundh' };
const MAP_PIN = { lat: 18.52, lng: 73.84, location_source: 'map_pin' } as const;
const LANDMARK = { delivery_address: '9, FC Road, Pune (Near Temple)' };
const FLAT = { delivery_address: 'Flat 7, Sai Apartment\n9, FC Road, Pune' };
const TYPED = { delivery_address: 'Flat 7, Sai Apartment' };

test.each<[string, before: Row, planned: Partial<Drop>, now: Row, place: Partial<Drop> | undefined]>([
  ['has another address next to its old pin', {}, {}, ELSEWHERE, { ...ELSEWHERE, lat: undefined }],
  ['has got another house number', {}, {}, { delivery_address: '19, FC Road, Pune' }, { lat: undefined }],
  [
    'has got another sector',
    { delivery_address: 'Nigdi Sector 2' },
    {},
    { delivery_address: 'Nigdi Sector 27' },
    { lat: undefined },
  ],
  ['has got its first address', { delivery_address: null }, MAP_PIN, LANDMARK, { ...LANDMARK, ...MAP_PIN }],
  ['has got a flat on a line of its own', {}, MAP_PIN, FLAT, { ...FLAT, ...MAP_PIN }],
  ['has got a landmark', {}, MAP_PIN, LANDMARK, { ...LANDMARK, ...MAP_PIN }],
  [
    'has another address than the typed one',
    {},
    TYPED,
    { ...ELSEWHERE, ...NEW_PIN },
    { ...ELSEWHERE, ...NEW_PIN },
  ],
  ['has got a pin', { delivery_address: null, ...NO_PIN }, TYPED, NEW_PIN, { ...TYPED, ...NEW_PIN }],
  ['has got the address that was typed in the route', {}, ELSEWHERE, ELSEWHERE, undefined],
  [
    'has only got the pin for which the customer was asked, with fewer decimals',
    NO_PIN,
    { ...TYPED, lat: 18.56010023, lng: 73.80770011 },
    NEW_PIN,
    undefined,
  ],
  ['comes without its address', {}, {}, { delivery_address: null, ...NO_PIN }, undefined],
  ['has lost its pin', {}, {}, NO_PIN, undefined],
])('where a drop may have to go if its order %s', (_name, before, planned, now, place) => {
  const drop = { ...dropFromOrder(order(before)), ...planned };
  const newer = order({ ...before, ...now });
  const change = newPlaceOf(drop, newer);
  expect(change && { ...drop, ...change }).toEqual(place && (expect.objectContaining(place) as object));
  // Whatever the planner chooses, the question does not come again.
  for (const chosen of [change, { orderPlace: change?.orderPlace }])
    if (change) expect(newPlaceOf({ ...drop, ...chosen }, newer)).toBeUndefined();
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
