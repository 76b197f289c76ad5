import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const shop = phone({ staffId: 3 });
const { press, shows } = shop;

async function sell(product: string): Promise<void> {
  await press(`Add ${product}`);
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await press('Save Bill');
}

test('a bill is sold', async () => {
  await sell('Kaju Katli');
  await shows('Bill Saved');
  assert.equal(shop.office.shop.bills.length, 1);
});

for (const state of ['cut', 'torn'] as const) {
  test(`a bill is saved while the connection is ${state}, and booked once when it is back`, async () => {
    shop.line.state = state;
    await sell('Kaju Katli');
    await shows('Phone pe save hai — internet aate hi sync hoga');
    await press(/^Next Bill/);
    shop.line.state = 'up';
    await shop.pass(60_000);
    assert.equal(shop.office.shop.bills.length, 1);
  });
}

test('an open bill is still there after a restart', async () => {
  await press('Add Kaju Katli');
  await shop.restart();
  await press('Add more Kaju Katli');
  await shows('2×250g');
});

test('a bill that was being saved when the app was killed is reported as saved, and is no longer open', async () => {
  shop.office.faults.hold('kq_save_bill');
  await sell('Kaju Katli');
  await shop.restart();
  await shows('Bill saved');
  await press('OK');
  assert.ok(!shop.texts().some((text) => text.startsWith('1 item')));
  await shop.restart();
  assert.ok(!shop.texts().includes('Bill saved'));
});
