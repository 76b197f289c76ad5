import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DISPLAYS } from './android/display.ts';
import { flawsOf } from './pages/flaws.ts';
import { phone } from './phone.ts';

const cook = phone({ staffId: 6, display: DISPLAYS.small, fontScale: 1.3 });

test('the usual amounts of a salary advance can be read in large letters', async () => {
  await cook.press('Salary');
  await cook.press('Advances');
  await cook.press('Request an advance');
  assert.deepEqual(flawsOf(cook.app.screen), []);
});
