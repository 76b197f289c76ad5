/*
 * Drives one phone, shared by all these tests, through the counter's pages, and checks what its
 * user can see or type. Some checks go below the buttons, to the native views and their visible
 * rectangles.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';
import { nameOf, viewsInFront } from './reading.ts';
import { seenPart } from './sight.ts';

const shop = phone({ staffId: 3 });
const { isOn, press, shows, swipe, type, typeAtOnce } = shop;

test('a quick swipe leads to the next page', async () => {
  await isOn('POS');
  await swipe();
  await isOn(/^Orders/);
});

test('the scanner does not ask for the camera if it may be used already', async () => {
  await press('Scan products');
  await shows('Point camera at product barcode');
  assert.ok(!shop.app.screen.drawn.has('Camera Permission Needed'));
});

// No field is named for the "3", so the sheet itself must have focused one. Focusing too early is
// not enough: `openKeyboard` refuses a window that opened less than 80 ms ago.
test('a sheet that opens over another one focuses its field and shows the keyboard', async () => {
  await press('Mix Sweets');
  await press('Add one Milk Peda');
  await press(/^Add to Cart/);
  await press(/^Open cart/);
  await press('1 box');
  await typeAtOnce('3');
  await press('Set 3 Boxes');
  await shows(/^3 boxes/);
});

test('if another app uses the camera, the scanner says so and can try again', async () => {
  await press('Scan products');
  // A function, because the view must be looked up afresh: gone after the error, there again after
  // the retry.
  const camera = () => viewsInFront(shop.app.screen).find(({ name }) => /Camera/.test(name));
  shop.app.screen.tell(camera()!, 'topMountError', { message: 'in use by another app' });
  await shows('The camera does not start. Maybe another app is using it.');
  assert.ok(!camera());
  await press('Retry');
  assert.ok(camera());
});

test('after the customer’s number was typed, the whole QR code can be seen', async () => {
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  // Typing needs the keyboard, which covers 36% of an upright display, such as 288 of 800 dp.
  await type('Enter Mobile Number', '9822095028');
  await press('UPI');
  const { screen } = shop.app;
  for (const part of ['Copy kvrsweets@dmbank', 'QR code to pay ₹940', 'SCAN TO PAY']) {
    const view = viewsInFront(screen).find((one) => nameOf(one) === part)!;
    // Equal rectangles mean that no edge of the part is hidden.
    assert.deepEqual(seenPart(screen, view), screen.placeIn(undefined, view), part);
  }
});
