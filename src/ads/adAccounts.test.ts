import { keepToken } from '../foundation/session/token';
import * as ads from './adAccounts';

beforeEach(() => keepToken(office.tokenFor(1)));

/** Runs a call against a fixed answer. Returns the method, path and body of its request, and its result. */
async function ask(run: () => Promise<unknown>, answer: object) {
  const fetching = jest.spyOn(globalThis, 'fetch');
  office.faults.add({ kind: 'text', text: JSON.stringify(answer), times: 1 });
  const result = await run();
  const [address, { method, body } = {}] = fetching.mock.lastCall!;
  fetching.mockRestore();
  return [method, String(address).replace(/.*\/api\/v1/, ''), body && JSON.parse(String(body)), result];
}

const ADS = '/whatsapp-engine/ads';

test.each<
  [
    string,
    () => Promise<unknown>,
    answer: object,
    method: string,
    path: string,
    body: unknown,
    result: unknown,
  ]
>([
  [
    'Meta counts budgets in paise',
    () => ads.updateCampaignBudget('c1', 'meta', 300),
    { success: true },
    'POST',
    `${ADS}/update-campaign`,
    { campaign_id: 'c1', daily_budget: 30000 },
    { success: true, message: 'Budget updated' },
  ],
  [
    'Google counts them in rupees',
    () => ads.updateCampaignBudget('9', 'google', 300),
    { success: true },
    'POST',
    `${ADS}/google/campaigns/9/budget`,
    { daily_budget: 300 },
    { success: true, message: 'Budget updated' },
  ],
  [
    'Google has a word of its own for what runs',
    () => ads.toggleCampaignStatus('9', 'google', 'ACTIVE'),
    { success: true },
    'POST',
    `${ADS}/google/campaigns/9/status`,
    { status: 'ENABLED' },
    { success: true, message: 'Campaign status updated' },
  ],
  [
    'the account that is chosen is named',
    ads.getMetaAdsStatus,
    {
      connected: true,
      selected_account: 'b',
      accounts: [{ account_id: 'a' }, { account_id: 'b', business_name: 'Kalvora' }],
      balance: { spent_amount: '12.5' },
    },
    'GET',
    `${ADS}/status`,
    undefined,
    expect.objectContaining({ accountName: 'Kalvora', currency: 'INR', spent: 12.5, error: null }),
  ],
  [
    'without advice there is the usual one',
    ads.fetchAdRecommendations,
    { recommendations: [] },
    'GET',
    `${ADS}/recommendations`,
    undefined,
    expect.arrayContaining([expect.objectContaining({ id: 'rec_1' })]),
  ],
  [
    'a proposal waits for its approval',
    () => ads.proposeProductAd(101, 300),
    { success: true, approval_id: 7 },
    'POST',
    `${ADS}/autopilot/propose`,
    { product_id: 101, daily_budget: 300, tone: 'festive_premium' },
    { success: true, approvalId: 7, created: false, message: 'Sent for your approval.' },
  ],
  [
    'a cycle that did not run says why',
    ads.runAutopilotCycleNow,
    { success: false, report: { reason: 'The month’s money is spent.' } },
    'POST',
    `${ADS}/autopilot/run`,
    undefined,
    expect.objectContaining({ success: false, message: 'The month’s money is spent.' }),
  ],
  [
    'posts that are due go out',
    ads.triggerInstagramSweep,
    { success: true, publishedCount: 2 },
    'POST',
    '/instagram/scheduled/sweep',
    undefined,
    { success: true, publishedCount: 2, error: null },
  ],
])('%s', async (_name, run, answer, ...rest) => expect(await ask(run, answer)).toEqual(rest));

test('if one platform fails, only its campaigns are missing', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  office.faults.add({ on: '/google/campaigns', kind: 'status', status: 500 });
  office.faults.add({
    on: '/ads/campaigns',
    kind: 'text',
    text: JSON.stringify({ campaigns: [{ id: 1, daily_budget: '30000', insights: { clicks: '5' } }] }),
  });
  const found = await ads.fetchCampaigns();
  expect(found).toMatchObject([{ id: '1', name: 'Unnamed Campaign', daily_budget: 300, clicks: 5 }]);
  expect(ads.getCachedCampaigns('all', 'last_30d')).toBe(found);
  office.faults.clear();
});
