import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, restart, shows, type } = owner;

async function openKatli(): Promise<void> {
  await press('Open My Account');
  await press(/^Products Catalog/);
  await press('Edit Kaju Katli');
}

test('a new rate and a photo survive a restart, and are saved', async () => {
  await openKatli();
  await press('Gallery');
  await shows('Photo enhanced & saved as WebP!');
  await press(/^Grades/);
  await type('Rate / Kg *', '1200');
  await restart();

  await openKatli();
  await shows(/and not saved yet\.$/);
  await press('Save');
  await shows('Product updated successfully!');
  const { grades, book } = owner.office.shop.products.find(({ name }) => name === 'Kaju Katli')!;
  assert.equal(grades[0]?.price_per_kg, 1200);
  assert.match(book!.gallery!.at(-1)!.url, /^http.*\/media\/uploads\//);
});
