import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { acceptWaitingBatches, phone } from './phone.ts';

const OWNER = 1;
const PHOTO = join(import.meta.dirname, '..', 'assets', 'pictures', 'logo.png');

const owner = phone();

async function scanBill(): Promise<void> {
  await owner.press('Scan');
  const chooser = owner.page.waitForEvent('filechooser');
  await owner.press('Gallery');
  await (await chooser).setFiles(PHOTO);
  await owner.shows('New Purchase');
}

/** The stock and the average cost of a grade. */
function pistaNow(): { stock: number; avg_cost: number } {
  const grades = owner.office.shop.products.flatMap((product) => product.grades);
  const { stock, avg_cost } = grades.find(({ id }) => id === 1259)!;
  return { stock, avg_cost };
}

test('a photographed bill is matched, corrected and booked, and recognised when it is scanned again', async () => {
  acceptWaitingBatches(owner);
  await owner.signIn(OWNER);
  await owner.press('Open My Account');
  await owner.press(/^Purchases/);
  await owner.shows('20 bills');
  assert.deepEqual(pistaNow(), { stock: 5.25, avg_cost: 1176 });

  await scanBill();
  await owner.shows('To Pay ₹3,49,125');
  await owner.press('Pista Salted · Iranian');
  await owner.press('Kali Kishmish · Seedless');
  // The scan has read 45 in place of 415.
  await owner.shows('Bill says ₹42,159 · here ₹37,497 · difference ₹4,662');
  await owner.type('Rate of item 4', '415');
  await owner.shows('Bill says ₹42,159 · here ₹42,159 · matches');
  await owner.press('Save Bill');
  await owner.shows('PUR-901 saved · ₹42,159 · ₹42,159 to pay');
  await owner.shows('21 bills');
  const { stock, avg_cost } = pistaNow();
  assert.deepEqual([stock, Math.round(avg_cost)], [15.25, 1179]);

  await scanBill();
  await owner.shows('To Pay ₹3,91,284');
  await owner.shows('Seedless · bill: Kismis kali');
  assert.equal(await owner.page.getByText('Not linked to a product').count(), 0);
  await owner.press('Save Bill');
  await owner.shows(/NDF\/26-27\/2291 is already saved as PUR-901 \(₹42,159\)/);
  await owner.press('Cancel');
  assert.equal(owner.office.shop.purchases.length, 21);
});
