import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach, test } from 'node:test';
import type { Browser, Page } from 'playwright-core';
import { openBrowser, visit, type Visit } from './browser.ts';

const MONTH_MS = 31 * 24 * 3_600_000;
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
  await page.clock.install();
  await page.goto(here.office.url);
});
afterEach(() => here.close());

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const type = (label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
const shows = (text: string) => page.getByText(text, { exact: true }).waitFor();
const isInside = () => page.getByRole('tab', { name: 'POS' }).waitFor();
const isAtTheDoor = () => shows('Staff sign in to continue sales');

async function enterWithPin(mobile: string): Promise<void> {
  await page.getByRole('tab', { name: 'Security PIN' }).click();
  await type('Mobile Number', mobile);
  await type('4-Digit PIN', '2468');
  await isInside();
}

test('a WhatsApp code: no connection, a wrong code, the right one', async () => {
  await type('Mobile Number', '9820010003');
  here.office.faults.add({ on: 'kq_send_otp', kind: 'drop' });
  await press('Send WhatsApp Code');
  await shows('Network error. Check your connection.');
  here.office.faults.clear();
  await press('Send WhatsApp Code');
  await shows('OTP sent to WhatsApp +91 9820010003');
  await type('6-digit code', '000000');
  await shows('Invalid OTP code. Please try again.');
  await type('6-digit code', '123456');
  await isInside();
  // The phone knows its person after a restart.
  await page.reload();
  await isInside();
});

test('an SMS from the back office where the sign-in service has none', async () => {
  await type('Mobile Number', '9820010003');
  await page.getByRole('radio', { name: 'Direct SMS' }).click();
  await press('Send SMS Code');
  await shows('SMS OTP sent to +91 9820010003');
  await type('6-digit code', '123456');
  await isInside();
  assert.ok(here.office.requests.includes('kq_send_sms_otp'));
});

test('in with the PIN, out by hand, and the next person finds the number of the last', async () => {
  await enterWithPin('9820010003');
  await press('Open My Account');
  await page.getByRole('button', { name: 'Logout' }).click();
  await press('Log Out');
  await isAtTheDoor();
  assert.equal(await page.getByLabel('Mobile Number', { exact: true }).inputValue(), '9820010003');
  await page.reload();
  await isAtTheDoor();
});

test('a token that ends while the app is open leads back to the sign-in screen', async () => {
  await enterWithPin('9820010003');
  await page.clock.fastForward(MONTH_MS);
  await isAtTheDoor();
});
