import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import expo from 'expo/package.json' with { type: 'json' };
import { DEMO_CODE } from '../backoffice/shop.ts';
import type { Fault } from './android/native/library.ts';
import { SMS_CODE } from './android/native/phoneSignIn.ts';
import { phone, Phone } from './phone.ts';

const SALESMAN = { staffId: 3, mobile: '9820010003' };

/** Every package has these libraries. Without them the app does not start, or draws nothing. */
const FRAME = [
  'expo',
  ...Object.keys(expo.dependencies),
  'react-native-gesture-handler',
  'react-native-reanimated',
  'react-native-worklets',
];

/** Tries the map and the phone's own position. The steps are the same if these do not work. */
async function findDoor({ press }: Pick<Phone, 'press'>): Promise<void> {
  await press('Delivery');
  await press('My location');
  await press('Pin on map');
  await press('Use this location');
  await press('Counter Bill');
}

async function sell({ press, shows, texts }: Phone): Promise<void> {
  // If the app cannot ask which permissions it has, it takes its package for an old one.
  if (texts().includes('Update Required')) await press('Remind Me Later');
  await press('Scan products');
  await press('Close scanner');
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await findDoor({ press });
  await press('UPI');
  await press(/^Copy /);
  await press('Save Bill');
  await shows(/^(Bill Saved|Phone pe save hai)/);
  await press(/^Next Bill/);
}

/** Lets a new order come in and accepts it. Returns whether the phone rang. */
async function takeOrder({ app, notifications, office, pass, press, shows, texts }: Phone): Promise<boolean> {
  await fetch(`${office.url}/demo/orders`, { method: 'POST' });
  const [order] = office.shop.orders;
  app.tell('kvrOrderRing', { type: 'new_web_order', order_id: String(order!.id) });
  await shows('Naya Order · Website');
  await pass(1500);
  const rang = notifications.playing.size > 0;
  await press('Accept');
  // After this time the app no longer waits for a storage library that never answers.
  await pass(15_000);
  if (texts().includes('Not saved on this phone')) await press('OK');
  await press('POS');
  return rang;
}

async function signInAnew({ closeKeyboard, press, shows, type, retype, office }: Phone): Promise<void> {
  await press('Open My Account');
  await press(/^Logout/);
  await press('Log Out');
  await retype('Mobile Number', SALESMAN.mobile);
  // Without the library that reports the keyboard, the page does not make room for it.
  await closeKeyboard();
  await press('Direct SMS');
  await press('Send SMS Code');
  await shows(/^SMS OTP sent to/);
  await type('6-digit code', office.requests.includes('kq_send_sms_otp') ? DEMO_CODE : SMS_CODE);
  await shows('POS');
}

/** A phone on which everything that needs a native library was used. */
const used = new Phone(SALESMAN);
await used.open();
used.signInService.isSetUp = true;
await sell(used);
await takeOrder(used);
await signInAnew(used);
await used.close();
// Remove the cached order, which is accepted already: in the next phone's shop, a new order gets the same number.
for (const name of used.storage.files.keys())
  if (name.includes('orders_detail')) used.storage.files.delete(name);

/**
 * Tests each library when it fails in this way. Each way has a test file of its own, so
 * that they run in parallel.
 */
export function testEachLibrary(fault: Fault): void {
  const { lookedUp, asked } = used.app;
  for (const library of fault === 'missing' ? lookedUp : asked) {
    if (fault !== 'silent' && FRAME.includes(library)) continue;
    describe(`${library}: ${fault}`, () => {
      const here = phone({ like: used, faults: { [library]: fault } });
      test('harms only its own feature', async () => {
        here.signInService.isSetUp = true;
        // Without secure storage nobody stays signed in.
        if (library === 'expo-secure-store') return here.shows('Staff sign in to continue sales');
        await sell(here);
        assert.ok((await takeOrder(here)) || library === 'expo-audio');
        // Nobody can sign in without a connection.
        if (library !== 'expo') await signInAnew(here);
      });
    });
  }
}
