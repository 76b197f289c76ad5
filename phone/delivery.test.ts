import { test } from 'node:test';
import { phone } from './phone.ts';

const { press, shows, type } = phone({ staffId: 3 });

test('the exact door is found on the map, and where the phone itself is', async () => {
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await press('Delivery');
  await type('Delivery address', 'ITI Road, Aundh');
  await press('Pin on map');
  await shows('Aundh, ITI Road, Pune 411007');
  await press('Use this location');
  await shows(/^Pin set · Pinned/);
  await press('My location');
  await shows(/^Pin set · GPS/);
  await shows(/^🛵 Apna rider · 1\.5 km/);
});

test('a slip is photographed', async () => {
  await press('Scan a paper order slip into this bill');
  await shows('2 item cart mein');
});
