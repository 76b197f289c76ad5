import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone, until } from './phone.ts';

/** The owner's phone. */
const shop = phone();
const { press, shows, type } = shop;
const ads = () => shop.office.shop.ads;
const campaign = (name: string) => ads().campaigns.find((one) => one.name.startsWith(name))!;
const openTab = (name: string): Promise<void> => shop.page.getByRole('tab', { name }).click();
const switchOver = (name: string): Promise<void> =>
  shop.page.getByRole('switch', { name: `${name} on` }).click();

async function openAds(): Promise<void> {
  acceptWaitingBatches(shop);
  await shop.signIn(1);
  await press('Open My Account');
  await press('Switch page');
  await press('Ads');
}

test('the owner approves an ad with a lower budget, rejects another and pauses a campaign, on a bad connection', async () => {
  await openAds();
  shop.office.faults.add({ on: '/approvals', kind: 'delay', ms: 400, times: 3 });
  await press(/^Approvals/);
  await press(/^Edit Anjeer Barfi/);
  await type('Daily Budget (₹)', '40');
  await press('Save & Publish');
  await shows('An ad needs at least ₹90 a day.');
  await press('OK');
  await press(/^Edit Anjeer Barfi/);
  await type('Daily Budget (₹)', '180');
  // The ad is published, but the phone does not get the answer.
  shop.office.faults.add({ on: '/approve', kind: 'cut', times: 1 });
  await press('Save & Publish');
  await shows('Published');
  await press('OK');
  await press('Reject Rakhi Hampers');
  await press('Bad timing');
  await shows('1 pending items');
  await press('Back');
  assert.deepEqual(
    ads()
      .campaigns.filter(({ name }) => name.startsWith('Anjeer'))
      .map((one) => one.daily_budget),
    [180],
  );
  assert.equal(campaign('Rakhi').on, false);

  await openTab('Campaigns');
  shop.office.faults.add({ on: '/update-campaign', kind: 'text', times: 1 });
  await switchOver('Sugar Free Mithai');
  await shows('Meta/Google refused.');
  assert.equal(campaign('Sugar Free').on, true);
  await switchOver('Sugar Free Mithai');
  await shows('Paused — kharcha band.');
  await switchOver('Sugar Free Mithai');
  await shows('Chalu ho gaya.');
  await press('Ads');
  await press('Preview Reel · Kaju Katli, cut by hand');
  await shop.page.frameLocator('iframe[title="Preview"]').getByText('INSTAGRAM_STANDARD').waitFor();
});

test('the owner sets the monthly budget and the areas for ads', async () => {
  await openAds();
  await openTab('Controls');
  await type('Monthly budget', '1,50,000');
  shop.office.faults.add({
    on: '/settings',
    kind: 'refuse',
    error: 'Meta is counting. Try again.',
    times: 1,
  });
  await press('Save monthly budget');
  await shows('Meta is counting. Try again.');
  shop.office.faults.add({ on: '/settings', kind: 'cut', times: 1 });
  await press('Save monthly budget');
  await shows('₹13,571 / ₹1,50,000 is mahine · Auto on');

  await press('12 km');
  await type('Kothrud, Baner, 411030…', '411007');
  await press('Aundh, ITI Road');
  await press('Save Areas');
  await until(() => ads().areas.length === 2);
  await shows('AI ki nayi ads inhi jagahon pe dikhengi.');

  await openTab('Results');
  await shows('Kharcha vs Bikri');
  // The hidden chat with the AI shows the same amount, so there are two.
  await shop.page.getByText('₹91,240', { exact: true }).last().waitFor();
  await shows('Sabse Achhi Ads');
});
