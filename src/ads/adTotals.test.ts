import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import type * as AdTotals from './adTotals';
import { fetchAdsOverview, getCachedStats } from './adTotals';

const META = '/ads/stats';
const GOOGLE = '/ads/google/stats';

beforeEach(() => keepToken(office.tokenFor(1)));

test('adds up both platforms, and keeps the last figures of one that fails', async () => {
  expect(getCachedStats('this_month')).toBeNull();

  office.faults.add({ on: GOOGLE, kind: 'status', status: 500 });
  const alone = await fetchAdsOverview('this_month');
  expect(alone).toMatchObject({ metaSpent: 8450.5, googleSpent: 0, totalSpend: 8450.5, googleAt: null });

  office.faults.clear();
  const both = await fetchAdsOverview('this_month');
  expect(both).toMatchObject({
    totalSpend: 13570.5,
    totalClicks: 3805,
    totalImpressions: 186600,
    totalConversions: 95,
    totalLeads: 95,
  });
  expect(both.avgCpc).toBeCloseTo(3.566);
  expect(both.avgCtr).toBeCloseTo(2.039);

  office.faults.add({ on: META, kind: 'text' });
  office.faults.add({ on: GOOGLE, kind: 'refuse', error: 'Google is not connected' });
  const held = await fetchAdsOverview('this_month');
  expect(held).toEqual(both);
  expect(getCachedStats('this_month')).toEqual(both);
  expect(netStatus.isOnline()).toBe(true);
});

test('platforms that never answered count as 0, and have no time', async () => {
  jest.resetModules();
  const fresh = jest.requireActual<typeof AdTotals>('./adTotals');
  office.faults.add({ on: '/ads/', kind: 'drop' });
  const none = await fresh.fetchAdsOverview('last_30d');
  expect(new Set(Object.values(none))).toEqual(new Set([0, null]));
  expect(fresh.getCachedStats('last_30d')).toEqual(none);
});
