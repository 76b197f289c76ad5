import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type } = owner;

const inShop = (name: string) => owner.office.shop.products.find((product) => product.name === name);
const openTab = (name: RegExp) => owner.page.getByRole('tab', { name }).click();

test('a new product with two grades, packs and photos is checked, saved, sold and labelled', async () => {
  const { page } = owner;
  await press('Open My Account');
  await press(/^Products/);
  await press('Add');
  // The field has the focus from the start.
  await page.locator(':focus[aria-label="Product Name *"]').waitFor();
  await page.keyboard.type('anjeer katli');
  await type('Selling Rate / Kg *', '1,400');
  await type('Opening Stock (Kg)', '5');
  await press('Camera');
  await press('Take photo');
  await shows('Photo enhanced & saved as WebP!');

  await openTab(/Grades/);
  await press('Add Grade');
  await page.getByLabel('Grade Name *').last().fill('Mini');
  await page.getByLabel('Rate / Kg *').last().fill('1100');
  await press('Photo of Mini');
  await press(/^Take Photo/);
  await press('Take photo');

  await openTab(/Packs/);
  await press('Add Single Pcs');
  await press('Add Pack');
  await page.getByRole('button', { name: 'Size 250 gm' }).last().click();
  await page.getByLabel('Extra packaging charge of 250 gm').fill('15');
  await shows('₹290');
  await press('Save product');
  await shows('Found Some Fixes');
  await press('Fix & Save');
  await shows('New product created successfully!');

  const made = inShop('Anjeer Katli')!;
  assert.deepEqual(
    made.grades.map(({ quality_name, price_per_kg }) => [quality_name, price_per_kg]),
    [
      ['Regular', 1400],
      ['Mini', 1100],
    ],
  );
  const photos = made.book!.gallery!;
  assert.ok([made.image, ...photos.map(({ url }) => url)].every((url) => url.includes('/library/')));
  assert.equal(photos[1]?.quality_name, 'Mini');

  await press('Back');
  await press(/^POS/);
  await type('Search Products...', 'anjeer');
  await shows('₹1,100/kg');
  await press('Add Anjeer Katli');

  await press('Open My Account');
  await press(/^Labels/);
  await type('Search product…', 'anjeer');
  await press('Anjeer Katli');
  await press(/^250 gm/);
  await page.getByLabel('Label: Anjeer Katli, ₹365').waitFor();
});
