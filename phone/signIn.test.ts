import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DEMO_CODE, DEMO_PIN } from '../backoffice/shop.ts';
import { SMS_CODE } from './native/phoneSignIn.ts';
import { phone } from './phone.ts';

const SALESMAN = '9820010003';

const here = phone();
const { press, shows, type } = here;

const isInside = () => shows('POS');

async function askForSms(): Promise<void> {
  await type('Mobile Number', SALESMAN);
  await press('Direct SMS');
  await press('Send SMS Code');
  await shows(`SMS OTP sent to +91 ${SALESMAN}`);
}

test('somebody signs in with the PIN, and is still signed in when the app was killed', async () => {
  await press('Security PIN');
  await type('Mobile Number', SALESMAN);
  await type('4-Digit PIN', DEMO_PIN);
  await isInside();
  await here.restart();
  await isInside();
});

test('the sign-in service sends the SMS and vouches for who typed its code', async () => {
  here.signInService.isSetUp = true;
  await askForSms();
  await type('6-digit code', SMS_CODE);
  await isInside();
  assert.ok(!here.office.requests.includes('kq_send_sms_otp'));
});

test('a package without that service gets its SMS from the back office', async () => {
  await askForSms();
  await type('6-digit code', DEMO_CODE);
  await isInside();
});

test('a phone that reads the SMS before its owner lets the same code in', async () => {
  here.signInService.isSetUp = true;
  here.signInService.readsSms = true;
  await askForSms();
  await type('6-digit code', SMS_CODE);
  await isInside();
});
