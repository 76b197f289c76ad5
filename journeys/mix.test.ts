import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { phone } from './phone.ts';

const shop = phone({ staffId: 3 });
const { press, shows, type } = shop;

test('a mix box is put together, changed, sold to a customer and offered again for the same number', async () => {
  const customer = shop.office.shop.customers.find(({ credit_balance }) => credit_balance === 0)!;
  await press('Mix Sweets');
  await press('Add one Kaju Katli · Premium');
  // A tap on the count adds one more, as it does everywhere on the card.
  const katli = shop.page.getByRole('button', { name: 'Add one Kaju Katli · Premium' });
  await katli.getByText('1', { exact: true }).click();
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
  await press('3 boxes');
  await shows('12 pcs (3 × 4)');
  await press('Cancel');

  await press(/Checkout/);
  await type('Enter Mobile Number', customer.mobile);
  await shows(customer.name);
  await press(/Save Bill/);
  await press(/Next Bill/);
  const [bill] = shop.office.shop.bills;
  const lines = JSON.parse(bill!.fields.cart!) as { amount: number }[];
  // ₹22 and ₹10 for each piece, with two of each in three boxes.
  assert.deepEqual(
    lines.map(({ amount }) => Number(amount)),
    [132, 60],
  );

  // The same customer comes back.
  await press('Add Kaju Katli');
  await press(/Open cart/);
  await press(/Checkout/);
  await type('Enter Mobile Number', customer.mobile);
  await shows(customer.name);
  await press('Back');
  await press('Mix Sweets');
  await press(/Saved$/);
  await shows('This customer');
  await press(/Mix Sweets.*4 pcs · 2 sweets · used 1×/);
  await shows('4 pcs in this box');
});

test('quick taps on a sweet just above the footer add pieces, and no boxes', async () => {
  await press('Mix Sweets');
  const card = shop.page.getByRole('button', { name: /^Add one / }).nth(8);
  await card.evaluate((element) => element.scrollIntoView({ block: 'end' }));
  await sleep(1000);
  const { x, y, width, height } = (await card.boundingBox())!;
  for (let taps = 0; taps < 4; taps++) {
    await shop.page.touchscreen.tap(x + width - 16, y + height - 16);
    await sleep(150);
  }
  await shows('4 pcs in this box');
});

test('a longer name of the box does not move the sweets', async () => {
  await press('Mix Sweets');
  await press('Add one Kaju Katli · Premium');
  const filterTop = async () => (await shop.page.getByRole('button', { name: 'Chikkies' }).boundingBox())!.y;
  const before = await filterTop();
  await press('No Sugar');
  await press('Add one Khajur Roll');
  await shows('Mix Sweets (Sugar + No Sugar)');
  assert.equal(await filterTop(), before);
});
