import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PAGES } from '../src/pages/pages.ts';
import { phone } from './phone.ts';

const OWNER = 1;
/** The app has at most this many tabs. */
const AT_ONCE = 5;

const here = phone({ staffId: OWNER });

for (let first = 0; first < PAGES.length; first += AT_ONCE) {
  const pages = PAGES.slice(first, first + AT_ONCE);
  test(`these pages open: ${pages.map(({ label }) => label).join(', ')}`, async () => {
    here.office.shop.staff.find(({ id }) => id === OWNER)!.tabs = pages.map(({ key }) => key);
    await here.restart();
    for (const { label } of pages) {
      // The name of a tab may end with the number of things that wait there.
      await here.press(new RegExp(`^${label}(,|$)`));
      await here.closeKeyboard();
      assert.deepEqual([...here.app.errors, ...here.app.warnings], [], label);
    }
  });
}
