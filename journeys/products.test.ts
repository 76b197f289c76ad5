import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, storedValue, until } from './phone.ts';

/** The owner's phone. */
const shop = phone({ staffId: 1 });
const { press, shows } = shop;

const gradesOf = (id: number) => shop.office.shop.products.find((product) => product.id === id)!.grades;

async function openProducts(): Promise<void> {
  await press('Open My Account');
  await press('Switch page');
  await press('Products');
  await shows('Kaju Katli');
}

async function setClassicRate(rate: string): Promise<void> {
  await press('Edit Kaju Katli');
  await shop.page.getByRole('tab', { name: /^Grades/ }).click();
  await shop.page.getByLabel('Rate / Kg *').nth(1).fill(rate);
  await press('Save');
}

test('a rate that is changed offline, and then again online, ends as it was set last', async () => {
  await openProducts();
  // Offline, only a product that the phone has loaded in full can be changed.
  await press(/^Kaju Katli, /);
  await shop.page.getByRole('tab', { name: 'Warehouses' }).click();
  await shows('Shop');
  await press('Close');

  shop.office.faults.add({ kind: 'drop' });
  await setClassicRate('990');
  await shows(/^No internet — saved on the phone/);
  await shop.page.getByRole('button', { name: /^Kaju Katli, ₹990/ }).waitFor();
  assert.equal(gradesOf(101)[1]?.price_per_kg, 980);

  shop.office.faults.clear();
  await until(() => gradesOf(101)[1]?.price_per_kg === 990);
  await setClassicRate('1010');
  await shows(/^Product updated successfully!/);
  await shop.page.getByRole('button', { name: /^Kaju Katli, ₹1,010/ }).waitFor();
  assert.equal(gradesOf(101)[1]?.price_per_kg, 1010);

  await press('Back');
  await press('Back to POS');
  await shop.page.getByRole('tab', { name: 'POS' }).click();
  await shows('₹1,010/kg');
});

test('a barcode that is assigned to one pack sells that pack at the counter', async () => {
  await openProducts();
  await press('Barcodes of Kaju Katli: none');
  await press('Scan the code of 500g');
  const inView = shop.page.getByLabel('Code in front of the camera');
  await inView.fill('8901234567890');
  await inView.press('Enter');
  await shows('Barcode assigned to Kaju Katli - 500g!');
  await press('Done');
  await shows('1 Pack Barcode');

  await press('Back');
  await press('Back to POS');
  await shop.page.getByRole('tab', { name: 'POS' }).click();
  await press('Scan products');
  await inView.fill('8901234567890');
  await inView.press('Enter');
  await shows('✅ Added: Kaju Katli');
  await press(/^Done/);
  await shows('1×500g');
});

test('a stock count is typed with the keyboard alone, survives a restart and changes the stock', async () => {
  await openProducts();
  await press('Daily stock tally');
  const premium = shop.page.getByLabel('Count of Kaju Katli Premium');
  await premium.click();
  await shop.page.keyboard.type('4.5');
  await shop.page.keyboard.press('Enter');
  await shop.page.keyboard.type('0');
  await shows('2 items changed');

  // The app is closed before the count is sent, and continues with the count when it is opened again.
  await until(async () => /"4.5".*"0"/.test(await storedValue(shop, '@kvr_unfinished')));
  await shop.page.reload();
  await openProducts();
  await press('Daily stock tally');
  await shows('2 items changed');
  await press('Save All');
  await shows('2 updated');
  assert.deepEqual(
    gradesOf(101).map(({ stock }) => stock),
    [4.5, 0],
  );
  await shop.page.getByRole('button', { name: 'Back' }).last().click();
  await shop.page.getByRole('button', { name: 'Kaju Katli, ₹980, 4.50 Kg' }).waitFor();
});
