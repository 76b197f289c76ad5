import { soldBill } from '../../tests/examples';
import { saveBill } from '../counter/billing/billing';
import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import { fetchDeliverySlots, fetchOrderRules } from './orderRules';
import {
  checkCustomerLocation,
  fetchCustomerAddresses,
  fetchNewLocation,
  geocode,
  requestCustomerLocation,
  saveCustomerAddress,
  startLocationRequest,
} from './placesClient';

beforeEach(async () => {
  await keepToken(office.tokenFor(3));
  netStatus.markOnline();
});

const someone = () => office.shop.customers.find(({ name }) => name === 'Kiran Jadhav')!;

test('a customer’s pin is taken only when it came after the request', async () => {
  const phone = `+91 ${someone().mobile}`;
  const asked = await requestCustomerLocation({ phone, order_id: 7199 });
  if (!asked.success) throw new Error(asked.error);
  const since = asked.requested_at;
  expect(await checkCustomerLocation({ phone, since })).toBeNull();
  const place = { lat: 18.5, lng: 73.8, address: 'Paud Road' };
  office.shop.sharedPlaces.set(someone().mobile, { ...place, updated_at: '2026-01-01 10:00:00' });
  expect(await checkCustomerLocation({ phone, since })).toBeNull();
  expect(await checkCustomerLocation({ phone })).toMatchObject(place);
  expect(await requestCustomerLocation({ phone: '12' })).toEqual({
    success: false,
    error: 'This is no mobile number.',
  });
});

test('a pin from before the request does not count, even if the back office does not tell the time of the request', async () => {
  const { mobile: phone } = someone();
  const share = (lat: number, updated_at: string) =>
    office.shop.sharedPlaces.set(phone, { lat, lng: 73.8, address: '', updated_at });
  share(18.4, '2026-01-01 10:00:00');
  office.faults.add({ on: 'kq_request_customer_location', kind: 'text', text: '{"success":true}' });
  const asked = await startLocationRequest({ phone });
  if (!asked.success) throw new Error(asked.error);
  expect(await fetchNewLocation(asked.wait)).toBeNull();
  share(18.5, '2026-01-01 10:05:00');
  expect(await fetchNewLocation(asked.wait)).toMatchObject({ lat: 18.5 });
});

test('a saved address is listed with the customer’s other ones', async () => {
  const { id, mobile } = someone();
  const customer = { customer_id: id, phone: mobile };
  expect(await fetchCustomerAddresses(customer)).toMatchObject([{ source: 'Home', is_default: true }]);
  const address = { ...customer, full_address: 'B-402, Aundh', is_default: true };
  // The address is saved only once, even if the answer is lost and the user presses again.
  office.faults.add({ kind: 'lose', times: 1 });
  expect(await saveCustomerAddress(address)).toMatchObject({ success: false });
  const saved = await saveCustomerAddress(address);
  expect(saved).toMatchObject({ success: true, address: { address: 'B-402, Aundh', address_type: 'Home' } });
  const fresh = await fetchCustomerAddresses({ ...customer, forceRefresh: true });
  expect(fresh.map(({ address, is_default }) => [address.slice(0, 5), is_default])).toEqual([
    ['B-402', true],
    [expect.any(String), false],
  ]);
  // Some lists contain flags as text.
  Object.assign(office.shop.savedAddresses.get(mobile)![0]!, { is_default: '0' });
  expect((await fetchCustomerAddresses({ ...customer, forceRefresh: true }))[0]?.is_default).toBe(false);
  // Without a connection the copy on the phone is used, which an earlier call has stored.
  office.faults.add({ kind: 'drop' });
  expect(await fetchCustomerAddresses(customer)).toHaveLength(1);
  expect(await fetchCustomerAddresses({ phone: '9800000000' })).toEqual([]);
});

test('an address that was saved for a new customer from abroad is still listed after the first bill', async () => {
  const phone = '+971501234567';
  await saveCustomerAddress({ phone, full_address: 'B-402, Aundh' });
  await saveBill({ ...soldBill, customerMobile: phone });
  expect(await fetchCustomerAddresses({ phone })).toMatchObject([{ address: 'B-402, Aundh' }]);
});

test('addresses and positions are looked up both ways, and a failing geocoder does not make the app offline', async () => {
  const found = await geocode({ q: '12, ITI Road, Aundh' });
  expect(found).toMatchObject({ lat: 18.5593, precision: 'GEOMETRIC_CENTER' });
  expect((await geocode({ lat: found!.lat, lng: found!.lng }))?.address).toContain('Aundh');
  expect(await geocode({ q: 'Timbuktu' })).toBeNull();
  office.faults.add({
    on: '/geocode',
    kind: 'text',
    text: '{"success":true,"data":{"address":"Pune"}}',
    times: 1,
  });
  expect(await geocode({ q: 'Pune' })).toBeNull();
  office.faults.add({ kind: 'drop' });
  expect(await geocode({ q: 'Aundh' })).toBeNull();
  expect(netStatus.isOnline()).toBe(true);
});

test('the rules and delivery slots of a new order are read, or none after an error', async () => {
  expect(await fetchOrderRules({ subtotal: 300, lat: 18.5236, lng: 73.8413 })).toMatchObject({
    ok: true,
    deliveryCharge: 40,
    distanceKm: 1.5,
  });
  expect(await fetchOrderRules({ subtotal: 300, lat: 0, lng: 73, pincode: '400050' })).toMatchObject({
    lane: 'courier',
    shippingFee: 105,
  });
  const parcel = { ok: 1, lane: 'courier', shippingFee: '120.00', mustSchedule: '0', courier: null };
  office.faults.add({
    on: '/orders/rules',
    kind: 'text',
    text: JSON.stringify({ success: true, data: parcel }),
    times: 1,
  });
  expect(await fetchOrderRules({ subtotal: 300, pincode: '400050' })).toMatchObject({
    ok: true,
    shippingFee: 120,
    mustSchedule: false,
  });
  expect((await fetchDeliverySlots())[1]).toMatchObject({ label: 'Get by 1 PM', short: '1 PM', booked: 1 });
  const full = '{"success":true,"data":{"slots":[{"label":"Get by 3 PM","remaining":"0","pickable":"0"}]}}';
  office.faults.add({ on: '/orders/slots', kind: 'text', text: full, times: 1 });
  expect(await fetchDeliverySlots()).toMatchObject([{ remaining: 0, pickable: false }]);
  office.faults.add({ kind: 'status', status: 500 });
  expect([await fetchOrderRules({ subtotal: 1 }), await fetchDeliverySlots()]).toEqual([null, []]);
});
