import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type FORMS, openForm, OWNER } from './forms.ts';
import { phone } from './phone.ts';
import { nameOf, viewsInFront } from './reading.ts';

const here = phone({ staffId: OWNER });
const { back, press, shows, type, typeAtOnce } = here;
/** What the field with the focus contains. */
const typed = (): string | undefined => here.app.screen.fields.focused?.text;

test('after a product was added, the next search replaces the one before', async () => {
  await openForm(here, ['POS']);
  await type('Search Products...', 'kaju');
  await press('Add Kaju Katli');
  await type('Search Products...', 'barfi');
  assert.equal(typed(), 'barfi');
  await shows('Malai Barfi');
});

test('a tap into a number that is being typed puts the cursor there', async () => {
  await openForm(here, ['Pay In', 'Receive']);
  await type('Amount Received', '15');
  await type('Amount Received', '0');
  assert.equal(typed(), '150');
});

test('a button that needs a number opens the keyboard again for it', async () => {
  await openForm(here, ['Purchases', 'New', 'Add Item', /^Kaju/]);
  await back();
  await press(/^Add · /);
  await typeAtOnce('5');
  assert.equal(typed(), '5');

  await openForm(here, ['UPI QR']);
  await typeAtOnce('500');
  await back();
  await press('Clear amount');
  await typeAtOnce('7');
  assert.equal(typed(), '7');
});

test('the keyboard’s own button shows the QR code for a typed amount', async () => {
  await openForm(here, ['UPI QR']);
  await typeAtOnce('730\n');
  await shows('SCAN & PAY EXACT');
});

/** Forms with a bar of buttons at their end: a field, and one of the buttons. */
const BARS: [form: (typeof FORMS)[number], field: string, button: RegExp][] = [
  [['POS', 'Add Kaju Katli', /^Open cart/], 'Add another product…', /^Checkout,/],
  [['POS', 'Add Kaju Katli', /^Open cart/, /^Checkout,/], 'Enter Mobile Number', /^Save Bill$/],
  [['POS', 'Mix Sweets', 'Add one Milk Peda', 'Save'], 'Mix name', /^Add to Cart/],
  [['Purchases', 'New', 'Add Item', /^Kaju/], 'Qty (Kg)', /^Add · /],
  [['Products', 'Daily stock tally'], 'Search item or grade', /^Save All$/],
  [['Shipping', 'Pick on map'], 'Search a place', /^Use this location$/],
];
const MOST_GAP = 16;

for (const [form, field, button] of BARS)
  test(`the keyboard leaves no gap below "${button.source}"`, async () => {
    await openForm(here, form);
    await type(field, '');
    const { screen } = here.app;
    const { y, height } = screen.placeIn(
      undefined,
      viewsInFront(screen).find((view) => button.test(nameOf(view)))!,
    );
    const gap = here.display.height - screen.fields.keyboardHeight - y - height;
    assert.ok(gap >= 0 && gap <= MOST_GAP, `${gap} dp`);
  });
