import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openForm, OWNER } from './forms.ts';
import { phone } from './phone.ts';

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
