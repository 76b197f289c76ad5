import { test } from 'node:test';
import { phone } from './phone.ts';

/** A packer's phone. */
const here = phone({ staffId: 4 });
const { press, restart, shows } = here;

test('a half-filled bag survives a restart, and a packed one is photographed', async () => {
  Object.assign(
    here.office.shop.orders.find(({ id }) => id === 7194)!,
    {
      assigned_to: 4,
      assigned_name: 'Kavita',
    },
  );
  await restart();
  await press(/^Badam/);
  await shows('1/3 item ready');
  await restart();
  await shows('1/3 item ready');

  await press('Sab Orders');
  await press(/^Open #7193,/);
  await press('Mark Ready & Packed 📦');
  await press('📸 Take Photo');
  await shows('Packed Bag Proof');
});
