import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 3 });
const { press, shows } = here;

test('an order is accepted, photographed in its bag and delivered during a rush hour', async () => {
  await press(/^Orders/);
  await press('Rush & Overload Controls');
  await press('Rush Hour Mode');
  await press('Done');
  await shows('⚡ RUSH MODE ACTIVE');

  await press('Accept #7200');
  await press('Ready #7200');
  await press('📸 Take Photo');
  await press('Dispatch #7200');
  await press('Deliver #7200');
  const { status, packing_photo_url } = here.office.shop.orders.find(({ id }) => id === 7200)!;
  assert.equal(status, 'delivered');
  assert.match(packing_photo_url!, /^uploads\/packing\/7200/);
});
