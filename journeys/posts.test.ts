import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone } from './phone.ts';

/** The owner's phone. */
const shop = phone();
const { press, shows, type } = shop;
const queues = () => shop.office.shop.postQueues;

test('a month of posts is planned, and one is changed and published, on a slow connection that loses answers', async () => {
  acceptWaitingBatches(shop);
  await shop.signIn(1);
  await press('Open My Account');
  await press('Switch page');
  await press('Instagram');
  const { faults } = shop.office;
  faults.add({ kind: 'delay', ms: 1500, on: '/generate', times: 1 });
  await press('⚡ Auto-Generate Next 30 Days');
  await shop.page.getByRole('switch', { name: 'Replace Future Scheduled Posts' }).click();
  await press('Generate 30 Days Now');
  await shows('Successfully queued 30 upcoming posts.');
  await press('OK');
  await shows('Scheduled (30)');

  await press(/^Rewrite the caption of/);
  await press('🎉 Festive Gifting & Joy');
  await shows(/^🎉/);
  await press(/^Photos of/);
  await shop.page.getByRole('radio').nth(1).click();
  await press('Apply Selected Photo');
  faults.add({ kind: 'cut', on: '/publish-now', times: 1 });
  await press(/^Post .* now$/);
  await press('Post Now 🚀');
  await shows('Published! 🎉');
  await press('OK');
  await shows('Scheduled (29)');
  const today = queues().instagram.posts.filter(({ caption }) => caption.startsWith('🎉'));
  assert.equal(today.length, 1);
  assert.equal(today[0]?.status, 'published');
  assert.ok(!today[0]?.image_url.endsWith(`/${today[0]?.product_id}.png`));

  await press('Back');
  await press('Switch page');
  await press('Google Posts');
  await press('Plan');
  faults.add({ kind: 'cut', on: '/generate-30-day', times: 1 });
  await press('Schedule 30 Days');
  await shows(/It may have gone through all the same/);
  await press('OK');
  // Pressing again must not plan the posts twice.
  await press('Schedule 30 Days');
  await shows('27 posts scheduled.');
  await press('OK');
  assert.equal(queues().google.posts.filter(({ status }) => status === 'scheduled').length, 29);

  await press(/^Gulab Jamun, Failed/);
  await type('Post Text (no prices)', 'ताज़ा गुलाब जामुन, रोज़ शाम को');
  await press('Retry Now');
  await press('Publish');
  await shows('"Gulab Jamun" is live on Google Maps.');
  await press('OK');
  await shop.page.getByRole('button', { name: 'Gulab Jamun, Published' }).waitFor();
});
