import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DEMO_CODE, DEMO_PIN } from '../backoffice/shop.ts';
import { SMS_CODE } from './android/native/phoneSignIn.ts';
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

test('a person signs in with the PIN, and is still signed in after a restart', async () => {
  await press('Security PIN');
  await type('Mobile Number', SALESMAN);
  await type('4-Digit PIN', DEMO_PIN);
  await isInside();
  await here.restart();
  await isInside();
});

test('the sign-in service sends the SMS and confirms its code', async () => {
  here.signInService.isSetUp = true;
  await askForSms();
  await type('6-digit code', SMS_CODE);
  await isInside();
  assert.ok(!here.office.requests.includes('kq_send_sms_otp'));
});

test('a person whose SMS does not come gets another one after half a minute', async () => {
  here.signInService.isSetUp = true;
  await askForSms();
  await here.pass(32_000);
  await press('Resend SMS');
  await shows(/^Resend code in/);
  await type('6-digit code', SMS_CODE);
  await isInside();
  assert.ok(!here.office.requests.includes('kq_send_sms_otp'));
});

test('without that service the back office sends the SMS', async () => {
  await askForSms();
  await type('6-digit code', DEMO_CODE);
  await isInside();
});

test('if the phone has read the SMS automatically, typing the same code still works', async () => {
  here.signInService.isSetUp = true;
  here.signInService.readsSms = true;
  await askForSms();
  await type('6-digit code', SMS_CODE);
  await isInside();
});

test('a person who has begun a bill stays at the counter when the permissions arrive late', async () => {
  const person = here.office.shop.staff.find(({ mobile }) => mobile === SALESMAN)!;
  person.defaultPage = 'bills';
  const answer = here.office.faults.hold('kq_get_my_permissions');
  await press('Security PIN');
  await type('Mobile Number', SALESMAN);
  await type('4-Digit PIN', DEMO_PIN);
  await press('Add Kaju Katli');
  answer();
  await here.settle();
  await here.isOn(/^POS/);
});

test('invalid permissions lock nobody out, and valid ones replace them', async () => {
  const odd = ['null', '7', '"{}"', '[]', '{"page_pos":{}}'];
  const answers = (permissions: string) => (answer: string) =>
    answer
      .replace(/"permissions":\{.*?\}/, `"permissions":${permissions}`)
      .replace(/"role":"\w+"/, '"role":7');
  here.line.alter = answers('null');
  await press('Security PIN');
  await type('Mobile Number', SALESMAN);
  await type('4-Digit PIN', DEMO_PIN);
  await shows('Orders');
  for (const permissions of odd) {
    here.line.alter = answers(permissions);
    await here.restart();
    await here.restart();
    await shows('Orders');
  }
  here.line.alter = undefined;
  await here.restart();
  await here.restart();
  await isInside();
});
