import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone, until } from './phone.ts';

/** The phone of the owner, who is on a train. */
const owner = phone();
const { press, shows, type } = owner;

test('a campaign is planned in a chat, previewed, made cheaper and published only once, although answers are lost', async () => {
  const { office } = owner;
  acceptWaitingBatches(owner);
  office.faults.add({ kind: 'delay', ms: 400, on: '/pilot/steps' });
  await owner.signIn(1);
  await press('Open My Account');
  await press('Switch page');
  await press('Ads');
  await shows('3 ads taiyaar hain. Dekh kar Publish kijiye.');

  await type('Message to the ads AI', 'Badam aur pista ki ads, Google pe bhi');
  await press('Send');
  await shows('AI kaam kar raha hai…');
  await shows('90 din ki bikri dekhi');
  await shows('Ad Set — Kise Dikhegi');

  await press('Preview');
  await press('Story');
  await owner.page.getByRole('button', { name: 'Badam Barfi', exact: true }).last().click();
  const video = owner.page.frameLocator('iframe[title="Video"]').locator('video');
  await until(() => video.evaluate((player: HTMLVideoElement) => player.currentTime > 0));
  for (const place of ['Reels', 'IG Feed', 'Facebook']) {
    await press(place);
    await shows(/^Shop now$/i);
  }
  await press('Google');
  await shows('Kalvora Dry Fruits & Sweets');
  await press('Close');

  await press('Change the daily budget');
  await type('Daily budget', '250');
  office.faults.add({ kind: 'lose', on: '/pilot/drafts/', times: 1 });
  await press('Save');
  await shows('Publish · ₹400/day');

  const before = office.shop.ads.campaigns.length;
  office.faults.add({ kind: 'lose', on: '/publish', times: 1 });
  await press('Publish · ₹400/day');
  await shows('Publish ho raha hai…');
  await owner.page.getByRole('button', { name: 'Back', exact: true }).last().click();
  await owner.page.getByRole('button', { name: /^Plan .*Publishing/ }).waitFor();
  await owner.page.getByRole('button', { name: /^Plan .*Live$/ }).click();
  await shows('Live ✓');

  const campaigns = office.shop.ads.campaigns.slice(0, -before);
  assert.deepEqual(
    campaigns.map(({ platform, daily_budget }) => [platform, daily_budget]),
    [
      ['google', 150],
      ['meta', 250],
    ],
  );
});
