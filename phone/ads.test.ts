import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';
import { viewsInFront } from './reading.ts';

/** The phone of the owner, who pays for the ads. */
const here = phone({ staffId: 1 });
const { press, shows, type, typeAtOnce } = here;

test('budgets for a day and for the month are typed, and an ad is previewed as Meta shows it', async () => {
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

test('the AI plans a campaign, and its video plays before it is published', async () => {
  const { adsStudio, ads } = here.office.shop;
  adsStudio.stepMs = 0;
  await press('Open My Account');
  await press('Switch page');
  await press('Ads');
  await shows('3 ads taiyaar hain. Dekh kar Publish kijiye.');
  await type('Message to the ads AI', 'बादाम, Badam Barfi की ads');
  await press('Send');
  await shows('Ad Set — Kise Dikhegi');

  await press(/^Video /);
  await press('Story');
  const page = viewsInFront(here.app.screen).find(({ name }) => name === 'RNCWebView')!;
  const { html } = page.props.newSource as { html: string };
  assert.match(html, /<video src="http[^"]+making\.webm" autoplay playsinline muted loop poster="http/);
  assert.equal(page.props.mediaPlaybackRequiresUserAction, false);
  await press('Close');

  here.office.faults.add({ on: '/publish', kind: 'lose', times: 1 });
  const before = ads.campaigns.length;
  await press(/^Publish/);
  await shows('Live ✓');
  assert.equal(ads.campaigns.length, before + 1);
});

test('if the app is killed while a plan is published, its ads run once, and the plan says so', async () => {
  const { adsStudio, ads } = here.office.shop;
  const openAds = async (): Promise<void> => {
    await press('Open My Account');
    await press('Switch page');
    await press('Ads');
  };
  const before = ads.campaigns.length;
  adsStudio.stepMs = 3_600_000;
  await openAds();
  await press(/^Plan /);
  await press(/^Publish/);
  await shows('Publishing…');
  await here.restart();
  await openAds();
  await press(/^Plan .*Publishing/);
  await shows('Publish ho raha hai…');
  adsStudio.stepMs = 0;
  await shows('Live ✓');
  assert.equal(ads.campaigns.length, before + 1);
  assert.equal(here.office.requests.filter((path) => path.endsWith('/publish')).length, 1);
});
