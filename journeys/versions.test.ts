import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

const here = phone();
const { press, shows } = here;

test('a phone with an old package is asked to install the new one, and can postpone it', async () => {
  here.office.shop.manifest = { version: '9.0.0', versionCode: 99 };
  await here.open();
  await shows('v9.0.0 (99)');
  assert.equal(await here.page.getByText('Kalvora POS').count(), 0);
  await here.page.keyboard.press('Escape');
  await press('Remind Me Later');
  await shows('Kalvora POS');
  // The new package was postponed only until the next start.
  await here.page.reload();
  await shows('Update Required');
});

test('a signed-in phone stays in touch with the back office while it asks for the new package', async () => {
  here.office.shop.manifest = { version: '9.0.0', versionCode: 99 };
  await here.signIn(3);
  await shows('Update Required');
  await until(() => here.office.shop.heartbeats.length > 0);
});
