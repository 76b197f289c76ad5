import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pairPrinter, phone, until } from './phone.ts';

/** The phone of a packer, whose first page is the packing board. */
const shop = phone({ staffId: 4 });
const { press, shows } = shop;

const FREE = 7198;
const MINE = 7193;
const orderOf = (id: number) => shop.office.shop.orders.find((order) => order.id === id)!;
const stepsOf = (id: number) => orderOf(id).timeline.map(({ status }) => status);

/** The code on the label of a pack: its grade and pack price, or only the grade. */
function labelOf(orderId: number, name: string): string {
  const line = orderOf(orderId).items.find(({ product_name }) => product_name === name)!;
  const product = shop.office.shop.products.find(({ id }) => id === line.product_id)!;
  const pack = product.packs.find(({ label }) => label === line.weight_label);
  const price = product.prices.find(
    ({ quality_id, pack_id }) => quality_id === line.quality_id && pack_id === pack?.pack_id,
  );
  const ids = price ? [line.quality_id, price.id] : [0, line.quality_id];
  return ids.map((id) => String(id).padStart(6, '0')).join('');
}

test('a bag is filled by scanning, closed and labelled', async () => {
  await press(`Take order ${FREE}`);
  await press(`Scan packs of order ${FREE}`);
  const camera = shop.page.getByLabel('Code in front of the camera');
  const scan = async (code: string, answer: string) => {
    await camera.fill(code);
    await camera.press('Enter');
    await shows(answer);
    // The scanner pauses for a moment after each code.
    await shop.page.waitForTimeout(300);
  };
  await scan(labelOf(MINE, 'Jalebi'), '✗ Jalebi is order mein nahi hai');
  await scan(labelOf(FREE, 'Kaju Katli'), '✓ Kaju Katli 1kg — 1/1');
  await scan(labelOf(FREE, 'Dry Fruit Box, 4 in 1'), '✓ Dry Fruit Box, 4 in 1 Box — 1/1');
  await press(/Ho gaya/);
  await press(`Order ${FREE} is packed`);
  await shows('Packed (6)');
  assert.deepEqual(stepsOf(FREE), ['pending', 'preparing', 'ready']);

  await pairPrinter(shop);
  await press('Packed (6)');
  await press(`Print the sticker of order ${FREE}`);
  await shop.page.getByAltText('Printed label').waitFor();
  await until(() => orderOf(FREE).sticker_prints === 1);
  await shop.page
    .getByRole('button', { name: `Print the sticker of order ${FREE}` })
    .waitFor({ state: 'hidden' });
});

test('ticked lines are still ticked after a restart', async () => {
  const ladoo = shop.page.getByRole('checkbox', { name: /^Motichoor Ladoo/ });
  await ladoo.click();
  await shows('12/12');
  await shop.page.reload();
  await shows('12/12');
  assert.equal(await ladoo.getAttribute('aria-checked'), 'true');
});

test('steps that were taken offline reach the back office once and in order', async () => {
  await shop.page.getByRole('button', { name: `Take order ${FREE}` }).waitFor();
  // In the evening tomorrow's bookings are on the list too.
  const tab = await shop.page
    .getByText(/^Pack Karo \(\d+\)$/)
    .first()
    .innerText();
  const toPack = Number(tab.replace(/\D/g, ''));
  shop.office.faults.add({ kind: 'drop' });
  await press(`Take order ${FREE}`);
  await shows(`${toPack} pack karne · 5 packed · saved data`);
  for (const name of [/^Dry Fruit Box/, /^Kaju Katli Premium, 1kg × 1/])
    await shop.page.getByRole('checkbox', { name }).click();
  await press(`Order ${FREE} is packed`);
  await shows(`${toPack - 1} pack karne · 6 packed · saved data`);
  assert.deepEqual(stepsOf(FREE), ['pending']);

  shop.office.faults.clear();
  await until(() => orderOf(FREE).status === 'ready');
  assert.deepEqual(stepsOf(FREE), ['pending', 'preparing', 'ready']);
});
