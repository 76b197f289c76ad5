import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const shop = phone({ staffId: 3 });

/** The names on the grid, as a salesman reads them from the top. */
const onGrid = async (): Promise<string[]> => {
  await shop.page.waitForTimeout(200);
  const buttons = await shop.page.getByRole('button', { name: /^Add / }).all();
  return Promise.all(
    buttons.map(async (button) => ((await button.getAttribute('aria-label')) ?? '').replace('Add ', '')),
  );
};
const search = (text: string) => shop.page.getByPlaceholder('Search Products...').fill(text);
/** Open bills are written a quarter of a second after the last tap. */
const untilKept = () => shop.page.waitForTimeout(400);
const bill = (place: number) => shop.page.getByRole('tab', { name: new RegExp(`^Bill ${place}`) });

test('the grid shows at once from the phone’s copy and takes over fresh prices, also in open bills', async () => {
  await shop.press('Add Gulab Jamun');
  await shop.shows('₹105');
  await untilKept();

  const jamun = shop.office.shop.products.find(({ name }) => name === 'Gulab Jamun');
  assert(jamun);
  for (const grade of jamun.grades) grade.price_per_kg += 80;
  for (const price of jamun.prices) price.price += 20;
  shop.office.faults.add({ on: 'kq_get_pos_catalog', kind: 'delay', ms: 1500, times: 1 });
  await shop.page.reload();
  await shop.shows('₹420/kg');
  await shop.shows('1 item ka rate update hua');
  await shop.shows('₹500/kg');
  await shop.shows('₹125');
});

test('products are found by category, in English, in Hindi and by barcode', async () => {
  await shop.press('Gift Boxes');
  assert.equal((await onGrid())[0], 'Dry Fruit Box, 4 in 1');

  const packed = shop.office.shop.products.find(({ barcode }) => barcode);
  assert(packed);
  for (const [typed, found] of [
    ['kajukatli', 'Kaju Katli'],
    ['गुलाब', 'Gulab Jamun'],
    [packed.barcode, packed.name],
  ] as const) {
    await search(typed);
    assert.equal((await onGrid())[0], found);
  }

  await search('no such thing');
  await shop.shows('No matching products');
  await shop.press('Clear search');
  assert.equal((await onGrid())[0], 'Dry Fruit Box, 4 in 1');
});

test('several open bills survive a reload', async () => {
  await shop.press('Add Kaju Katli');
  await shop.press('New bill');
  await shop.press('Add Gulab Jamun');
  await shop.press('Add Soan Papdi');
  await bill(1).click();
  await untilKept();
  await shop.page.reload();

  await shop.press('Add more Kaju Katli');
  await shop.shows('2×250g');
  await bill(2).click();
  await shop.page.getByRole('button', { name: 'Remove Soan Papdi' }).waitFor();
  await shop.press('Close bill 1');
  await bill(2).waitFor({ state: 'detached' });
  await shop.page.getByRole('button', { name: 'Remove Soan Papdi' }).waitFor();
});
