import type { AdPlatform } from '../adsRecords';
import type { AdFigures, AdNode, LiveCampaign } from './liveAds';
import { type AdLevel, type AdTreeScope, treeRows, treeRowSubtitle } from './treeRows';

const node = (id: string, spend: number, delivering = true, platform: AdPlatform = 'meta'): AdNode => ({
  platform,
  id,
  name: id,
  on: true,
  delivery: '',
  delivering,
  blocked: false,
  figures: { spend } as AdFigures,
});
const ad = (id: string, spend: number, platform?: AdPlatform) => ({
  ...node(id, spend, true, platform),
  thumb: '',
  link: '',
});

const TREE: LiveCampaign[] = [
  {
    ...node('old', 900, false),
    objective: 'OUTCOME_SALES',
    dailyBudget: 300,
    adsets: [{ ...node('old set', 900, false), dailyBudget: null, ads: [] }],
  },
  {
    ...node('gifts', 100),
    objective: 'OUTCOME_APP_PROMOTION',
    dailyBudget: null,
    adsets: [
      { ...node('near', 40), dailyBudget: 150, ads: [ad('reel', 10), { ...ad('photo', 30), thumb: 'p' }] },
      { ...node('far', 60), dailyBudget: 90, ads: [ad('post', 60)] },
    ],
  },
  {
    ...node('search', 200, true, 'google'),
    objective: 'SEARCH',
    dailyBudget: 220,
    adsets: [{ ...node('words', 200, true, 'google'), dailyBudget: null, ads: [ad('text', 200, 'google')] }],
  },
];

const GIFTS: AdTreeScope = { campaignId: 'gifts', label: 'gifts' };

test.each<[string, AdLevel, AdPlatform | 'all', AdTreeScope | null, string[]]>([
  ['what runs first, then what costs most', 'campaign', 'all', null, ['search', 'gifts', 'old']],
  ['one platform', 'ad', 'google', null, ['text']],
  ['one campaign', 'adset', 'all', GIFTS, ['far', 'near']],
  ['one ad set', 'ad', 'all', { ...GIFTS, adsetId: 'near' }, ['photo', 'reel']],
  ['the ad sets beside it', 'adset', 'all', { ...GIFTS, adsetId: 'near' }, ['far', 'near']],
  ['campaigns, whatever was opened', 'campaign', 'meta', GIFTS, ['gifts', 'old']],
])('lists %s', (_, level, platform, scope, names) => {
  expect(treeRows(TREE, level, platform, scope).map(({ name }) => name)).toEqual(names);
});

test('describes what a row belongs to and what it contains', () => {
  const lines = (level: AdLevel) => treeRows(TREE, level, 'meta', null).map(treeRowSubtitle);
  expect(lines('campaign')).toEqual(['App_promotion · 2 ad sets', 'Sales · 1 ad set']);
  expect(lines('adset')).toEqual(['gifts · 1 ad', 'gifts · 2 ads', 'old']);
  expect(lines('ad')[0]).toBe('gifts › far');
  const [far, near] = treeRows(TREE, 'adset', 'all', GIFTS);
  expect([far?.picture, near?.picture, near?.dailyBudget]).toEqual(['', 'p', 150]);
});
