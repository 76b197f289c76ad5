import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, chooseFiles, phone, until } from './phone.ts';

/** The owner's phone. */
const shop = phone();
const { press, shows, type } = shop;
const store = () => shop.office.shop.storefront;

async function choose(button: string, file: string, mimeType: string): Promise<void> {
  await chooseFiles(shop, button, file);
  await until(() => shop.office.shop.media[0]?.content?.type === mimeType);
}

test('the web store is prepared for the festival: its theme, a banner, a reel, a coupon and its products', async () => {
  acceptWaitingBatches(shop);
  await shop.signIn(1);
  await press('Open My Account');
  await press('Switch page');
  await press('Website');
  await shop.page.getByRole('radio', { name: 'Diwali Mahotsav' }).click();
  await shows('Theme changed on the website');

  await press('Banners');
  await press('Banner');
  await choose('Photo', 'assets/pictures/logo.png', 'image/png');
  await type('Title (for search engines and blind readers)', 'दिवाली उपहार');
  await press('Add to Website');
  await shows('Banner added to the website');
  await press('Move दिवाली उपहार up');

  await press('Reels');
  await press('Reel');
  await choose('Choose Video', 'backoffice/reel.webm', 'video/webm');
  await press('Play the uploaded video');
  const video = shop.page.frameLocator('iframe[title="Video"]').locator('video');
  await until(() => video.evaluate((player: HTMLVideoElement) => player.currentTime > 0));
  await press('Close video');
  await type('Name', 'Diwali in our kitchen');
  await press('Add to Website');
  await press(/^Diwali in our kitchen, On website/);
  await shows('Shown on the website');
  await press('Close');

  await press('Coupons');
  await press('Coupon');
  await type('Code', 'diwali100');
  await type('Discount (₹)', '100');
  await type('Minimum Order (₹)', '1,000');
  await press('Add Coupon');
  await shows('₹100 off · orders above ₹1,000');

  await press('Products');
  await type('Search product or category', 'jalebi');
  await shop.page.getByRole('switch', { name: 'Jalebi on the website' }).click();
  await shows('Jalebi hidden from the website');

  const { settings, banners, reels, coupons } = store();
  assert.equal(settings.active_theme, 'diwali');
  assert.deepEqual(
    banners.filter(({ master_category_id: page }) => !page).map(({ title }) => title),
    ['Festive gift boxes', 'दिवाली उपहार', ''],
  );
  assert.match(reels.at(-1)!.video_url, /reel\.webm$/);
  assert.deepEqual([coupons.at(-1)?.code, coupons.at(-1)?.min_order_amount], ['DIWALI100', 1000]);
  assert.equal(shop.office.shop.products.find(({ name }) => name === 'Jalebi')?.book?.web_visible, 0);
});
