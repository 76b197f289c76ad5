import { NoAnswerError } from '../foundation/requests/failures';
import { keepToken } from '../foundation/session/token';
import { mapOrderRow } from '../foundation/records/orderRecords';
import { assignRider } from '../orders/steps/orderSteps';
import { dropFromOrder } from './drops';
import { createDeliveryRun, fetchDispatchConfig, fetchDispatchRiders, type RunStop } from './runsClient';

beforeEach(() => keepToken(office.tokenFor(3)));

test('a run is sent with all that the rider needs, and no cash for paid orders', async () => {
  const sent = jest.spyOn(globalThis, 'fetch');
  const config = await fetchDispatchConfig();
  const rider = (await fetchDispatchRiders())![0]!;
  const stop: RunStop = {
    order_id: 7191,
    customer_name: ' ',
    customer_phone: '9822000000',
    delivery_address: 'FC Road',
    lat: 18.5,
    lng: 0,
    location_source: 'manual',
    amount_to_collect: 730,
    payment_mode: 'Prepaid',
  };
  const run = { pickup: config!.pickup_points[0]!, rider_id: rider.id, stops: [stop] };
  expect(await createDeliveryRun(run)).toEqual({ run_number: 'RUN-118' });
  const form = new URLSearchParams(String(sent.mock.lastCall?.[1]?.body));
  expect(JSON.parse(form.get('stops')!)).toEqual([
    { ...stop, customer_name: 'Customer', lat: null, lng: null, amount_to_collect: 0 },
  ]);
  expect(office.shop.orders.find(({ id }) => id === 7191)?.rider_name).toBe(rider.name);
  await expect(createDeliveryRun({ ...run, rider_id: 999 })).rejects.toThrow('Choose a rider.');

  const order = office.shop.orders.find(({ id }) => id === 7191)!;
  await expect(createDeliveryRun(run)).rejects.toThrow(`Already with a rider: ${order.order_no}`);
  order.delivery_boy_id = undefined;

  // Only the answers get lost, and the customer's pin arrives before the second attempt.
  office.faults.add({ kind: 'lose', times: 2 });
  await expect(createDeliveryRun(run)).rejects.toThrow(NoAnswerError);
  const pinned = { ...stop, lat: 18.5, lng: 73.8, location_source: 'whatsapp_gps' as const };
  expect(await createDeliveryRun({ ...run, stops: [pinned] })).toEqual({ run_number: '' });
  expect(office.shop.runs).toHaveLength(2);
});

test('pickup points can have coordinates as text, and are left out without them', async () => {
  const pickup_points = [
    { id: 1, name: 'Old shop', lat: '', lng: null },
    {
      id: 2,
      name: 'Factory',
      branch: 'Hadapsar',
      address: '',
      lat: '18.5072',
      lng: '73.9241',
      is_primary: '1',
    },
  ];
  const text = JSON.stringify({ success: true, pickup_points, shop: { name: 'KVR', lat: '0', lng: '0' } });
  office.faults.add({ on: 'kq_get_dispatch_config', kind: 'text', text });
  const place = { branch: 'Hadapsar', address: '', lat: 18.5072, lng: 73.9241 };
  expect(await fetchDispatchConfig()).toEqual({
    pickup_points: [{ id: 2, name: 'Factory', ...place, is_primary: true }],
    shop: undefined,
    riders: [],
  });
});

test('an order that is given to another rider leaves its run, and the first rider is told', async () => {
  const imran = 5;
  const [order] = office.shop.orders.filter(({ id }) => id === 7191);
  const pickup = { name: 'Shop', address: '', lat: 18.5, lng: 73.8 };
  await createDeliveryRun({ pickup, rider_id: imran, stops: [dropFromOrder(mapOrderRow({ ...order }))] });
  office.shop.pushes.phones.set('token', { staffId: imran, fields: {} });
  expect(await assignRider(7191, 21)).toMatchObject({ rider_name: 'Santosh Waghmare' });
  expect(office.shop.runs).toMatchObject([{ rider_id: imran, stops: [] }]);
  expect(office.shop.pushes.sent).toMatchObject([
    { staffId: imran, body: 'Santosh Waghmare ab ise le jaayega.' },
  ]);
});
