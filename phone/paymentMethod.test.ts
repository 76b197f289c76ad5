import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DISPLAYS } from './android/display.ts';
import { phone } from './phone.ts';
import { nameOf, viewsInFront } from './reading.ts';
import { isEmpty, seenPart } from './sight.ts';

const small = phone({ staffId: 3, display: DISPLAYS.small });
const { closeKeyboard, press, type, typeAtOnce } = small;

test('an order that lacks its payment method leads to the methods, also from the end of the page', async () => {
  await press('Add Kaju Katli');
  await press(/^Open cart/);
  await press(/^Checkout,/);
  await type('Received amount', '65');
  await press('Pickup');
  await type('Enter Mobile Number', '9820012345');
  await press('Add note (printed on the bill)');
  await typeAtOnce('Diwali');
  await closeKeyboard();
  const { screen } = small.app;
  const isSeen = (): boolean =>
    viewsInFront(screen).some((view) => nameOf(view) === 'UPI' && !isEmpty(seenPart(screen, view)));
  assert.ok(!isSeen());
  await press('Create Order');
  assert.ok(isSeen());
});
