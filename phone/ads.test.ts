import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';
import { viewsInFront } from './reading.ts';

/** Meera pays for the ads. */
const here = phone({ staffId: 1 });
const { press, shows, type, typeAtOnce } = here;

test('a day’s budget is typed at once, an ad seen as Meta draws it, and the month’s budget kept', async () => {
  await press('Open My Account');
  await press('Switch page');
  await press('Ads');
  await press('Campaigns');
  await press('₹400/day');
  await typeAtOnce('450');
  await press('Save');
  await shows('₹450/day');

  await press('Open Sugar Free Mithai');
  await press('Open Walkers · Kothrud');
  await press('Preview');
  await shows('Meta ka asli preview');
  const page = viewsInFront(here.app.screen).find(({ name }) => name === 'RNCWebView')!;
  assert.match(String((page.props.newSource as { uri: string }).uri), /INSTAGRAM_STANDARD$/);
  await press('Close');

  await press('Controls');
  await type('Monthly budget', '३०,०००');
  await press('Save monthly budget');
  await shows('₹13,571 / ₹30,000 is mahine · Auto on');
});
