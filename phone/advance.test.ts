import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DISPLAYS } from './android/display.ts';
import { flawsOf } from './pages/flaws.ts';
import { phone } from './phone.ts';

const packer = phone({ staffId: 4, display: DISPLAYS.small, fontScale: 1.3 });

test('the usual amounts of a salary advance can be read in large letters', async () => {
  await packer.press('Salary');
  await packer.press('Advances');
  await packer.press('Request an advance');
  assert.deepEqual(flawsOf(packer.app.screen), []);
});
