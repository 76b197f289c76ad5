import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Fields } from '../backoffice/server.ts';
import { phone, until, waitUntilStill } from './phone.ts';

const shop = phone({ staffId: 3 });
const { press, shows, type } = shop;

async function toCheckout(): Promise<void> {
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
}

/** The form fields that the back office received for the order. */
const taken = (): Fields => shop.office.shop.counterOrders[0]!.fields;

test('a delivery order with a pin on the map, a slot for today, a delivery charge and a part payment', async () => {
  // In the evening the demo itself has no slots left.
  const slots = [
    { label: 'Get by 4 PM', booked: 6, remaining: 0, pickable: false },
    { label: 'Get by 7 PM', booked: 4, remaining: 2, pickable: true },
  ];
  const text = JSON.stringify({ success: true, data: { slots } });
  shop.office.faults.add({ on: '/orders/slots', kind: 'text', text });

  await toCheckout();
  await press('Delivery');
  await type('Enter Mobile Number', '9876501234');
  await type('Customer Name (new)', 'Ravi Teja');
  await type('Delivery address', 'Flat 3, Sai Residency, Kothrud');
  await press('Pin on map');
  await shows('Paud Road, Kothrud, Pune 411038');
  // Wait until the map has stopped moving.
  await waitUntilStill(shop.page.locator('.leaflet-map-pane'));
  const map = (await shop.page.locator('.leaflet-container').boundingBox())!;
  const [x, y] = [map.x + map.width / 2, map.y + map.height / 2];
  await shop.page.mouse.move(x, y);
  await shop.page.mouse.down();
  for (const part of [0.4, 0.8, 1]) {
    await sleep(30);
    await shop.page.mouse.move(x + 60 * part, y - 40 * part);
  }
  await shop.page.mouse.up();
  await shows('Reading address…');
  await shows('Paud Road, Kothrud, Pune 411038');
  await press('Use this location');
  await shows('Pin set · Pinned — rider ko exact jagah milegi');
  await shows(/^🛵 Apna rider · \d\.\d km · delivery ₹40$/);

  await press('Aaj ka slot');
  assert.ok(await shop.page.getByRole('button', { name: '4 PM · full' }).isDisabled());
  await press('7 PM · 2 left');
  await shop.page.getByRole('radio', { name: 'Cash', exact: true }).click();
  await type('Received amount', '100');
  await press('Create Order');
  await shows('Order Saved');

  const { delivery_address, delivery_slot_label, delivery_charge, lat, lng, ...order } = taken();
  assert.deepEqual(
    { delivery_address, delivery_slot_label, delivery_charge },
    {
      delivery_address: 'Flat 3, Sai Residency, Kothrud',
      delivery_slot_label: 'Get by 7 PM',
      delivery_charge: '40',
    },
  );
  assert.notEqual(lat, '18.5074');
  assert.ok(Math.abs(Number(lat) - 18.5074) < 0.01 && Math.abs(Number(lng) - 73.8077) < 0.01);
  assert.match(order.scheduled_at ?? '', / 19:00$/);
  assert.equal(order.pay_cash, '100');
  assert.equal(Number(order.pay_credit), Number(order.total_amount) - 100);
});

test('a booking for another day takes an advance, and the rider collects the rest', async () => {
  const customer = shop.office.shop.customers.find(({ name }) => name === 'Asha Kale')!;
  await toCheckout();
  await press('Delivery');
  await type('Enter Mobile Number', customer.mobile);
  await shop.page.getByRole('button', { name: /^\[Home\]/ }).click();
  await shows(/^Pin set · Home/);
  await press('Kal');
  await press('17:00');
  await press('1 din pehle');
  await press('UPI');
  await type('Advance', '100');
  await press('Create Order');
  await shows(/^📅 Booking \d{4}-\d\d-\d\d 17:00 · advance ₹100 · baaki ₹\d+ · reminder 1 din pehle$/);
  const { is_booking, pay_upi, pay_credit, pay_cod, reminder_days_before } = taken();
  assert.deepEqual(
    { is_booking, pay_upi, pay_credit, pay_cod, reminder_days_before },
    { is_booking: '1', pay_upi: '100', pay_credit: '0', pay_cod: '', reminder_days_before: '1' },
  );
  // From now on the order says what is still due.
  const [{ payment_mode, advance_amount } = {}] = shop.office.shop.orders;
  assert.deepEqual({ payment_mode, advance_amount }, { payment_mode: 'PARTIAL', advance_amount: 100 });

  await press('Next Bill');
  await shop.page.getByRole('tab', { name: /^Orders/ }).click();
  await press('📅 Pre-Bookings');
  await shows(`#${shop.office.shop.counterOrders[0]!.id}`);
  await shows('Advance: ₹100');
});

test('a photographed paper slip becomes an order', async () => {
  const camera = shop.page.waitForEvent('filechooser');
  await press('Scan a paper order slip into this bill');
  await (await camera).setFiles(join(import.meta.dirname, '..', 'assets', 'pictures', 'logo.png'));
  await shows('2 item cart mein');
  await press('OK');
  await press(/^Checkout,/);
  await shows('Kiran Jadhav');
  await shows(/^Slip ki ye lines cart mein nahi gayi/);
  await press('Create & Print');
  await shows('Print bheja');
  const { cart, pay_upi, scheduled_at, slip_photo_url, source_note } = taken();
  assert.equal((JSON.parse(cart!) as unknown[]).length, 2);
  assert.match(scheduled_at ?? '', / 18:30$/);
  assert.deepEqual([pay_upi, source_note, slip_photo_url], ['500', 'slip_scan', 'uploads/slips/61.jpg']);
  await until(() => shop.office.shop.counterOrders[0]?.prints === 1);
});
