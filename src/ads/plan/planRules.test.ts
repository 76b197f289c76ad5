import type { PlannedAd, PlannedSearch } from './planRecords';
import { hasOnlyPosts, planDailyCost } from './planRules';
import { exampleSearchText } from './SearchMockup';

const ad = { key: 'a', kind: 'post' } as PlannedAd;
const photo: PlannedAd = { ...ad, kind: 'photo' };
const google = { enabled: true, dailyBudget: 150, keywords: ['["kaju katli" pune]'] } as PlannedSearch;
const off = { ...google, enabled: false };

test.each([
  ['ads and search', { ads: [ad], google }, 450],
  ['ads alone', { ads: [ad], google: off }, 300],
  ['ads without a search part', { ads: [ad], google: null }, 300],
  ['search alone', { ads: [], google }, 150],
  ['nothing', { ads: [], google: off }, 0],
])('a day of %s costs what runs', (_, plan, total) => {
  expect(planDailyCost({ dailyBudget: 300, ...plan })).toBe(total);
});

test('a plan with posts only runs on Instagram, and one photo adds Facebook', () => {
  expect(hasOnlyPosts({ ads: [ad, ad] })).toBe(true);
  expect(hasOnlyPosts({ ads: [ad, photo] })).toBe(false);
});

test('a keyword is shown as customers type it', () => {
  expect(exampleSearchText(google)).toBe('kaju katli pune');
  expect(exampleSearchText({ keywords: [] })).toBe('dry fruits shop pune');
});
