import assert from 'node:assert/strict';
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
  await here.signIn(3);
});
afterEach(() => here.close());

const press = (name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .click();
const shows = (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();

test('a mix box is built, changed, sold to a customer and found again under the number', async () => {
  const customer = here.office.shop.customers.find(({ credit_balance }) => credit_balance === 0)!;
  await press('Mix Sweets');
  await press('Add one Kaju Katli · Premium');
  await press('Add one Kaju Katli · Premium');
  await press('Add one Milk Peda');
  await shows('3 pcs in this box');
  await press('One more box');
  await press(/Add 2 Boxes/);

  await press(/Open cart/);
  await shows('Kaju Katli ×2, Milk Peda');
  await press('Edit Mix Sweets');
  await press('Add one Milk Peda');
  await press(/Update 2 Boxes/);
  await shows('Kaju Katli ×2, Milk Peda ×2');
  await press('One more box of Mix Sweets');
  await shows('3 boxes');

  await press(/Checkout/);
  await page.getByLabel('Enter Mobile Number').fill(customer.mobile);
  await shows(customer.name);
  await press(/Save Bill/);
  await press(/Next Bill/);
  const [bill] = here.office.shop.bills;
  const lines = JSON.parse(bill!.fields.cart!) as { amount: number }[];
  // ₹22 and ₹10 a piece, two of each in three boxes.
  assert.deepEqual(
    lines.map(({ amount }) => Number(amount)),
    [132, 60],
  );

  // The same customer comes back.
  await press('Add Kaju Katli');
  await press(/Open cart/);
  await press(/Checkout/);
  await page.getByLabel('Enter Mobile Number').fill(customer.mobile);
  await shows(customer.name);
  await press('Back');
  await press('Mix Sweets');
  await press(/Saved$/);
  await shows('This customer');
  await press(/Mix Sweets.*4 pcs · 2 sweets · used 1×/);
  await shows('4 pcs in this box');
});
