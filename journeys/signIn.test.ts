import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { phone, until } from './phone.ts';

const MONTH_MS = 31 * 24 * 3_600_000;
const SALESMAN = '9820010003';

const here = phone();
const { enterWithPin, press, shows, type } = here;
beforeEach(() => here.open());

const isInside = () => here.page.getByRole('tab', { name: 'POS' }).waitFor();
const isAtTheDoor = () => shows('Staff sign in to continue sales');

test('sign-in with a WhatsApp code: no connection, a wrong code, the right one', async () => {
  await type('Mobile Number', SALESMAN);
  here.office.faults.add({ on: 'kq_send_otp', kind: 'drop' });
  await press('Send WhatsApp Code');
  await shows('Network error. Check your connection.');
  here.office.faults.clear();
  await press('Send WhatsApp Code');
  await shows(`OTP sent to WhatsApp +91 ${SALESMAN}`);
  await type('6-digit code', '000000');
  await shows('Invalid OTP code. Please try again.');
  await type('6-digit code', '123456');
  await isInside();
  // The person is still signed in after a restart.
  await here.page.reload();
  await isInside();
});

test('the back office sends an SMS code if the sign-in service has none', async () => {
  await type('Mobile Number', SALESMAN);
  await here.page.getByRole('radio', { name: 'Direct SMS' }).click();
  await press('Send SMS Code');
  await shows(`SMS OTP sent to +91 ${SALESMAN}`);
  await type('6-digit code', '123456');
  await isInside();
  assert.ok(here.office.requests.includes('kq_send_sms_otp'));
});

test('sign-in with the PIN, log out, and the last mobile number is filled in for the next sign-in', async () => {
  await enterWithPin(SALESMAN);
  await isInside();
  await press('Open My Account');
  await press(/^Logout/);
  await press('Log Out');
  await isAtTheDoor();
  // The number comes a little later, because the phone is still deleting the person's data.
  const number = here.page.getByLabel('Mobile Number', { exact: true });
  await until(async () => (await number.inputValue()) === SALESMAN);
  await here.page.reload();
  await isAtTheDoor();
});

test('an expired sign-in asks for the PIN once, and not again if the phone’s clock is ahead', async () => {
  await enterWithPin(SALESMAN);
  await isInside();
  await here.page.clock.fastForward(MONTH_MS);
  await shows('Please sign in again');
  await enterWithPin(SALESMAN);
  await isInside();
  const beats = here.office.shop.heartbeats.length;
  await here.page.clock.runFor(100_000);
  await until(() => here.office.shop.heartbeats.length > beats);
});

test('when the back office ends a sign-in, the phone says so and keeps the open bill, even over a restart', async () => {
  await enterWithPin(SALESMAN);
  await press('Add Kaju Katli');
  here.office.faults.add({ kind: 'refuse', error: 'Token expired', status: 401 });
  await here.page.clock.runFor(45_000);
  await shows('Please sign in again');
  here.office.faults.clear();
  await here.page.reload();
  await shows('Please sign in again');
  await enterWithPin(SALESMAN);
  await press(/^Open cart/);
});
