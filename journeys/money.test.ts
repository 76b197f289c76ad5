import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone, until } from './phone.ts';
import { readQr } from './readQr.ts';

const OWNER = 1;
const PACKER = 4;

const owner = phone();
const packer = phone({ beside: owner });

async function openPage(name: RegExp): Promise<void> {
  await owner.press('Open My Account');
  await owner.press(name);
}

const cash = async (): Promise<number> => {
  const row = owner.page.getByRole('button', { name: /^Cash In Hand/ });
  return Number((await row.innerText()).replace(/[^\d.]/g, ''));
};

/** Parses an amount as the page shows it. */
const read = (text: string): number => Number(text.replace('−', '-').replace(/[^\d.-]/g, ''));

const netOfToday = async (): Promise<number> =>
  read(await owner.page.getByText('Net', { exact: true }).locator('..').innerText());

async function sumOfVouchers(): Promise<number> {
  const amounts = await owner.page.getByText(/^[+−]₹/).allInnerTexts();
  return amounts.reduce((sum, amount) => sum + read(amount), 0);
}

async function enterReceipt(amount: string): Promise<void> {
  await owner.press('Receive');
  await owner.press(/^Customer: /);
  await owner.press(/^Shree Ganesh Caterers.*98220/s);
  await owner.type('Amount Received', amount);
}

test('expenses, receipts and transfers change the cash balance', async () => {
  acceptWaitingBatches(owner);
  await owner.signIn(OWNER);
  await openPage(/^Cash & Bank/);
  const before = await cash();
  await owner.press('Back');

  await owner.press(/^Expenses/);
  await owner.press('New');
  await owner.type('Amount', '1300');
  await owner.press('Save Expense');
  await owner.shows('Expense Recorded');
  await owner.press('OK');
  await owner.press('Back');

  await owner.press(/^Payment In/);
  await enterReceipt('40000');
  await owner.press('Auto-Allocate');
  await owner.shows('Allocated ₹40,000 of ₹40,000');
  await owner.press('Save Receipt');
  await owner.shows('Receipt Saved');
  await owner.press('OK');
  await owner.press('Back');
  assert.equal(owner.office.shop.receipts[0]?.allocations.length, 2);

  await owner.press(/^Cash & Bank/);
  assert.equal(await cash(), before - 1300 + 40_000);

  await owner.press('Transfer');
  await owner.type('Amount', '5000');
  await owner.page.getByRole('button', { name: 'Transfer', exact: true }).last().click();
  await until(async () => (await cash()) === before - 1300 + 35_000);

  // The day's net amount is the sum of its vouchers. Transfers between accounts do not count.
  await owner.press('Today');
  await until(async () => (await sumOfVouchers()) === (await netOfToday()));
});

test('a form stays below the status bar while the keyboard is open', async () => {
  acceptWaitingBatches(owner);
  await owner.signIn(OWNER);
  const { page } = owner;
  const screen = await page.context().newCDPSession(page);
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 40 } });
  await openPage(/^Expenses/);
  await page.setViewportSize({ width: 390, height: 460 });
  await owner.press('New');
  const close = page.getByRole('dialog').getByRole('button', { name: 'Close' });
  // Wait until the form has slid in.
  await until(async () => (await page.getByText('Save Expense').boundingBox())!.y < 460);
  assert.ok((await close.boundingBox())!.y >= 40);
});

test('a payment that is entered again after a lost answer and a restart is booked once', async () => {
  acceptWaitingBatches(owner);
  await owner.signIn(OWNER);
  await openPage(/^Payment In/);
  await enterReceipt('4321');
  owner.office.faults.add({ on: '/payments-in/save', kind: 'cut', times: 1 });
  owner.office.faults.add({ on: /\/payments-in$/, kind: 'cut', after: 1, times: 1 });
  await owner.press('Save Receipt');
  await owner.shows('No Answer');
  await owner.page.reload();
  await openPage(/^Payment In/);
  await enterReceipt('4321');
  await owner.press('Save Receipt');
  await owner.shows('Receipt Saved');
  assert.equal(owner.office.shop.receipts.filter(({ amount }) => amount === 4321).length, 1);
});

test('an advance that is requested offline reaches the owner, who approves it', async () => {
  acceptWaitingBatches(owner);
  await packer.signIn(PACKER);
  await packer.page.getByRole('tab', { name: /^Salary/ }).click();
  await packer.shows('NET ACCOUNT BALANCE');
  await packer.page.context().setOffline(true);
  await packer.press('Advances');
  await packer.press('Request an advance');
  await packer.type('AMOUNT (₹) *', '700');
  await packer.press('Submit Advance Request');
  await packer.shows('Request Sent');
  await packer.press('OK');
  assert.equal(
    owner.office.shop.advances.some(({ amount }) => amount === 700),
    false,
  );
  await packer.page.context().setOffline(false);
  await until(() => owner.office.shop.advances.some(({ amount }) => amount === 700));

  await owner.signIn(OWNER);
  await openPage(/^My Salary Account/);
  await owner.press(/^Owner HRM/);
  await owner.press('Approve Kavita Joshi');
  await owner.press('Approve');
  await owner.shows('Advance approved.');

  await packer.press('Refresh salary');
  await packer.press('Ledger');
  await packer.shows('-₹700');
});

test('the payment code contains the amount and the chosen bank account', async () => {
  acceptWaitingBatches(owner);
  await owner.signIn(OWNER);
  await openPage(/^UPI Payment QR/);
  await owner.press(/^Nashik Road/);
  await owner.type('ENTER AMOUNT TO COLLECT', '345.678');
  await owner.press(/^Show Fullscreen QR for ₹345.68/);
  assert.equal(
    await readQr(owner.page.getByRole('img', { name: 'QR code to pay ₹345.68' })),
    'upi://pay?pa=kvr.counter@nrcb&pn=Kalvora%20Dry%20Fruits%20%26%20Sweets&am=345.68&cu=INR',
  );
});
