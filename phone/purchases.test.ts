import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type, typeAtOnce } = owner;

test('a bill with its photo is booked once over a torn line', async () => {
  await press(/^Purchases/);
  await press('New');
  await press(/^Supplier: /);
  await typeAtOnce('navi mumbai');
  await press(/^Navkar/);
  await press('Add Item');
  // Each field has the keyboard as soon as it is its turn.
  await typeAtOnce('badaam');
  await press(/^Badam \(Almonds\)/);
  await press('Carton (22.68)');
  await type('Qty (Carton)', '२');
  await press(/^Add · /);
  await typeAtOnce('kaju');
  await press(/^Kaju \(Cashews\)/);
  await typeAtOnce('1,5');
  await press(/^Add · /);
  await press('Done');
  await press('Add bill photo');
  await press('Camera');
  await press('Show bill photo');
  await press('Close photo');

  owner.line.state = 'torn';
  await press('Save Bill');
  await shows('No Answer');
  await press('OK');
  owner.line.state = 'up';
  await owner.pass(60_000);
  await press('Save Bill');
  await shows(/^PUR-901 saved/);
  const booked = owner.office.shop.purchases.filter(({ id }) => id > 900);
  assert.deepEqual(
    booked.map(({ lines }) => lines.map(({ qty }) => qty)),
    [[45.36, 1.5]],
  );
  assert.match(String(booked[0]?.more?.bill_image_url), /purchase-bill-\d+\.jpg$/);
});

test('a bill that the camera took is read, and keeps its picture', async () => {
  await press(/^Purchases/);
  await press('Scan');
  await press('Camera');
  await shows('Reading the bill…');
  await shows('New Purchase');
  await press('Show bill photo');
});
