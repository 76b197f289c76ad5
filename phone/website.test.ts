import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';
import { viewsInFront } from './reading.ts';

/** The phone of the owner, who looks after the web store. */
const here = phone({ staffId: 1 });
const { press, shows } = here;

test('a reel plays in a page that runs no scripts, and a banner’s photo is uploaded with its real type', async () => {
  await press('Open My Account');
  await press('Switch page');
  await press('Website');
  await press('Reels');
  await press('Play Ladoo making');
  await shows('Close');
  const page = viewsInFront(here.app.screen).find(({ name }) => name === 'RNCWebView')!;
  assert.match(String((page.props.newSource as { html: string }).html), /<video src="[^"]+\/1\.webm"/);
  assert.equal(page.props.javaScriptEnabled, false);
  await press('Close video');

  await press('Banners');
  await press('Banner');
  await press('Photo');
  await press('Add to Website');
  await shows('Banner added to the website');
  const [file] = here.office.shop.media;
  assert.equal(file?.content?.type, 'image/jpeg');
  assert.ok(here.office.shop.storefront.banners.at(-1)?.image_url.endsWith(file.file_path));
});

test('a page that is opened from the menu ends above the keyboard, so its changes are saved without closing that first', async () => {
  await press('Open My Account');
  await press('Switch page');
  await press('Website');
  await press('Settings');
  await here.retype('Promo Line', 'Free delivery');
  assert.ok(here.app.screen.fields.isKeyboardOpen);
  await press('Save 1 Change');
  await shows('Website settings saved');
  assert.equal(here.office.shop.storefront.settings.promo_text, 'Free delivery');
});
