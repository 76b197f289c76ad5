import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone, until } from './phone.ts';

const shop = phone();
const { press, shows, type } = shop;
const goods = () => shop.office.shop.products;

test('the owner approves a review, recommends a product on the web store and sees today’s revenue', async () => {
  acceptWaitingBatches(shop);
  await shop.signIn(1);
  await press('Open My Account');
  await press(/^Product Reviews/);
  await shows('5 waiting for approval');
  await press('Photo 2 of Sunita Sharma');
  await press('Close photo');
  await press('Approve the review by Sunita Sharma');
  await shows('4 waiting for approval');
  assert.equal(shop.office.shop.reviews[0]?.status, 'approved');
  await press('Back');

  await press(/^Website Ads & Product Boost/);
  await type('Search product or category...', 'kaju katli');
  await press('Customise Kaju Katli');
  await press('🎁 Festival Gift');
  await press('Save & Apply to Website');
  await shows('★ Festival Gift');
  const { boosted, boost, grades } = goods().find(({ name }) => name === 'Kaju Katli')!;
  assert.deepEqual([boosted, boost?.badgeType], [true, 'festival']);
  const shared = shop.page.context().waitForEvent('request', (request) => request.url().includes('/send?'));
  await press('Share Kaju Katli on WhatsApp');
  const text = new URL((await shared).url()).searchParams.get('text');
  const price = Math.min(...grades.map(({ price_per_kg }) => price_per_kg));
  assert.match(text!, new RegExp(`Kaju Katli.*\\n.*₹${price}\\n[^]*/recommended$`));
  await press('Back');

  await press('Switch page');
  await press('Analytics');
  const total = shop.page.getByText('Total Revenue', { exact: true }).locator('..').getByText(/^₹/);
  const before = await total.first().innerText();
  const sale = { at: Date.now(), id: 1, no: 'KVR-1', prints: 0, fields: { total_amount: '12345678' } };
  shop.office.shop.bills.push(sale);
  await press('Refresh');
  await until(async () => (await total.first().innerText()) !== before);
  assert.match(await total.first().innerText(), /^₹1,2\d,\d\d,\d\d\d$/);
});
