import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OWNER, openForm } from './forms.ts';
import { flawsOf } from './pages/flaws.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER });
const { press, type } = here;

test('the clock can be seen above the camera, and above the product and the purchase lot that were found', async () => {
  const look = (): void => assert.deepEqual(flawsOf(here.app.screen), []);
  await openForm(here, ['Scan']);
  look();
  await type('Or type a product name…', 'kaju');
  await press(/^Kaju \(Cashews\)/);
  look();
  await press(/L009/);
  look();
  await press('Scan Next');
  look();
});
