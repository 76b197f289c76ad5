import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

/** The phone of a salesman, who also packs orders. */
const shop = phone({ staffId: 3 });
const { press, shows, type } = shop;

const orderOf = (id: number) => shop.office.shop.orders.find((order) => order.id === id)!;

async function open(id: number): Promise<void> {
  await shop.page.getByRole('tab', { name: 'Orders' }).click();
  await press('Search Orders');
  await type('Search order #, customer, mobile, address...', String(id));
  await press(new RegExp(`^Open #${id}, `));
  await shows('Timeline Activity');
}

const DOT =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

test('a packed bag is photographed, and everybody sees the photo', async () => {
  await open(7196);
  await press('Mark Ready & Packed 📦');
  const camera = shop.page.waitForEvent('filechooser');
  await press('📸 Take Photo');
  await (
    await camera
  ).setFiles({ name: 'bag.png', mimeType: 'image/png', buffer: Buffer.from(DOT, 'base64') });
  await shows('Packed Bag Proof');
  await shows('READY / PACKED');
  const photo = shop.page.getByLabel('The packed bag').locator('img');
  await until(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth > 0));
});

test('missing goods are removed from an order, and their price is refunded', async () => {
  await open(7200);
  await press('Not in stock? Kaju Katli');
  await press('One more in stock');
  await press('Mark Out of Stock');
  await press('OK');
  await shows('Refund ₹560.00');
  await shows('Waiting for Owner');
  assert.equal(orderOf(7200).total_amount, 1120);
});

test('a pickup is handed over once the rest is paid', async () => {
  await open(7189);
  await press('Ready at Shop — Handed Over 🛍️');
  await shows('#7189 — ₹2,200 lena hai');
  await press('Cash');
  await shows('DELIVERED & SETTLED');
  assert.equal(orderOf(7189).payment_mode, 'Cash');
});

test('an order is processed entirely offline, and the back office gets each step once', async () => {
  await open(7197);
  shop.office.faults.add({ kind: 'drop' });
  await press('Accept & Start Preparing');
  await press('Mark Ready & Packed 📦');
  await press('Skip Photo');
  await press('Dispatch / Out for Delivery 🚚');
  await press('Mark Delivered & Settle Bill ✅');
  await shows('DELIVERED & SETTLED');
  assert.equal(orderOf(7197).status, 'pending');

  shop.office.faults.clear();
  await until(() => orderOf(7197).status === 'delivered');
  const steps = orderOf(7197).timeline.map(({ status }) => status);
  assert.deepEqual(steps, ['pending', 'preparing', 'ready', 'out_for_delivery', 'delivered']);
});
