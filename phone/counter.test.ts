import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const shop = phone({ staffId: 3 });
const { isOn, press, shows, swipe } = shop;

test('a quick swipe leads to the next page', async () => {
  await isOn('POS');
  await swipe();
  await isOn(/^Orders/);
});

test('the scanner asks for the camera only when it may not be used', async () => {
  await press('Scan products');
  await shows('Point camera at product barcode');
  assert.ok(!shop.app.screen.drawn.has('Camera Permission Needed'));
});
