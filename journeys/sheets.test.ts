import { after, afterEach, before, beforeEach, test } from 'node:test';
import type { Browser, Page } from 'playwright-core';
import { openBrowser, visit, type Visit } from './browser.ts';

let browser: Browser;
let here: Visit;
let page: Page;

before(async () => {
  browser = await openBrowser();
});
after(() => browser.close());

beforeEach(async () => {
  here = await visit({ browser });
  page = here.page;
  await here.signIn(1);
  await page.getByRole('tab', { name: 'POS' }).click();
});
afterEach(() => here.close());

const press = (name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();
const shows = (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();
const open = (product: string) => press(product);
/** The counter's bar names what the bill comes to. */
const costs = (amount: string) =>
  page.getByRole('button', { name: new RegExp(`Open cart: .*${amount}$`) }).waitFor();

test('the option sheet adds exactly what it showed', async () => {
  await open('Kaju Katli');
  await page.getByRole('radio', { name: /Classic/ }).click();
  await page.getByRole('tab', { name: 'Loose Weight' }).click();
  await page.getByLabel('Amount (Rupees)').fill('200');
  await press('One more packs or portions');
  await shows('408 g @ ₹980');
  await shows('₹400');
  await press(/Add to Cart/);
  await costs('₹400');

  await open('Kaju Katli');
  await page.getByRole('radio', { name: /500g/ }).click();
  await press('⚡ Custom Rate');
  await page.getByLabel('Custom rate').fill('1000');
  await shows('1 × 500g');
  await press(/Add to Cart/);
  await costs('₹900');
});

test('a new rate reaches every open bill, but not a bargained line', async () => {
  const addKilo = async (rate?: string) => {
    await open('Milk Peda');
    await page.getByRole('radio', { name: /1kg/ }).click();
    if (rate) {
      await press('⚡ Custom Rate');
      await page.getByLabel('Custom rate').fill(rate);
    }
    await press(/Add to Cart/);
  };
  await addKilo();
  await press('New bill');
  await addKilo();
  await addKilo('500');
  await costs('₹1,020');

  await open('Milk Peda');
  await press(/^₹520\/kg/);
  await page.getByLabel('Rate of Regular').fill('600');
  await press('Save Rate');
  await page.getByText('Update Rate').waitFor({ state: 'hidden' });
  // The open option sheet sells at the new rate too.
  await shows('₹600/kg');
  await press('Close');
  await costs('₹1,100');
  await page.getByRole('tab', { name: /Bill 1/ }).click();
  await costs('₹600');
});

test('a scanned label puts its pack into the bill, and an unknown code says so', async () => {
  const product = here.office.shop.products.find(({ name }) => name === 'Besan Ladoo')!;
  const price = product.prices.find(({ quality_id }) => quality_id === product.grades[1]!.id)!;
  const digits = [price.quality_id, price.id].map((id) => String(id).padStart(6, '0')).join('');
  await press('Scan products');
  const camera = page.getByLabel('Code in front of the camera');
  await camera.fill(`${digits}7`);
  await camera.press('Enter');
  await shows('✅ Added: Besan Ladoo');
  await shows('1 added');
  await page.waitForTimeout(300);
  await camera.fill('4006381333931');
  await camera.press('Enter');
  await shows('⚠️ Unknown Barcode: 4006381333931');
  await press(/Done · View Cart \(1 Added\)/);
  await costs(`₹${price.price}`);
});
