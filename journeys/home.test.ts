import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { phone } from './phone.ts';

const OWNER = '9820010001';

const here = phone();
const { enterWithPin, press, shows, type } = here;
beforeEach(() => here.open());

const rupees = (amount: number): string => `₹${amount.toLocaleString('en-IN')}`;

/** The total and the number of today's bills in the back office. */
function billedToday(): { total: string; count: string } {
  const day = (moment: number): string =>
    new Date(moment).toLocaleDateString('en-IN', { timeZone: 'Asia/Kolkata' });
  const { bills, earlierBills } = here.office.shop;
  const today = [...bills, ...earlierBills].filter(({ at }) => day(at) === day(Date.now()));
  const total = today.reduce((sum, { fields }) => sum + Number(fields.total_amount), 0);
  return { total: rupees(total), count: `${today.length} bills` };
}

/** Saves a bill from another phone. */
async function sellElsewhere(amount: number): Promise<void> {
  const sale = {
    action: 'kq_save_bill',
    cart: JSON.stringify([{ product: 'Kaju Katli', quality_name: 'Premium', grams: 1000, amount }]),
    pay_cash: '0',
    pay_upi: String(amount),
    pay_credit: '0',
    total_amount: String(amount),
  };
  const reply = await fetch(`${here.office.url}/api/v1/sales`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${here.office.tokenFor(3)}` },
    body: new URLSearchParams(sale),
  });
  assert.equal(((await reply.json()) as { success: boolean }).success, true);
}

test('the owner sees today’s sales, and if no new figures come, the last ones with their age', async () => {
  await enterWithPin(OWNER);
  await shows('Sales Today');
  const salesCard = here.page.getByRole('button', { name: /Sales Today/ });
  const cardShows = async ({ total, count }: { total: string; count: string }): Promise<void> => {
    await salesCard.getByText(total, { exact: true }).waitFor();
    await salesCard.getByText(count, { exact: true }).waitFor();
  };
  const morning = billedToday();
  await cardShows(morning);

  await sellElsewhere(1120);
  const later = billedToday();
  assert.notEqual(later.total, morning.total);
  await press('Refresh');
  await cardShows(later);

  // The answer is a web page, as on a Wi-Fi that asks for a login.
  await sellElsewhere(560);
  here.office.faults.add({ on: '/dashboard/', kind: 'text' });
  await here.page.clock.fastForward('20:00');
  await press('Refresh');
  await shows('Using cached data · 20 min ago');
  await cardShows(later);

  here.office.faults.clear();
  await press('Refresh');
  await cardShows(billedToday());
  assert.equal(await here.page.getByText('Using cached data').count(), 0);
});

test('the owner sets a new PIN, logs out and signs in with it', async () => {
  await enterWithPin(OWNER);
  await shows('Sales Today');
  await press('Open My Account');
  await press(/^4-Digit Security MPIN/);
  await shows(`Instant PIN access for +91 ${OWNER}`);
  await type('Enter New 4-Digit PIN', '1357');
  await type('Confirm 4-Digit PIN', '1357');
  await press('Save MPIN');
  await shows('4-digit PIN updated successfully!');
  await here.page.getByText('Set 4-Digit MPIN').waitFor({ state: 'detached' });

  await press(/^Logout/);
  await press('Log Out');
  await enterWithPin(OWNER, '1357');
  await shows('Sales Today');
});
