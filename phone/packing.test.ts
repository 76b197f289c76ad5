import { test } from 'node:test';
import { phone } from './phone.ts';

/** Kavita packs. */
const { press, restart, shows } = phone({ staffId: 4 });

test('a bag that was half full before a kill is filled, photographed and closed', async () => {
  await press(/^Badam/);
  // Until then it was Suresh's.
  await press('Main pack karunga');
  await shows('1/3 item ready');
  await restart();
  await shows('1/3 item ready');

  await press('Sab Orders');
  await press(/^Open #7193,/);
  await press('Mark Ready & Packed 📦');
  await press('📸 Take Photo');
  await shows('Packed Bag Proof');
});
