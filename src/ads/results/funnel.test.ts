/*
 * Checks the numbers behind the funnel's bars at the edges: tiny shares, empty steps and steps
 * larger than the views.
 */
import type { AdsPilotState } from '../adsRecords';
import { funnelSteps } from './funnel';

const month = (
  views: number,
  clicks: number,
  siteVisits: number,
  orders = 0,
  totals: Partial<AdsPilotState['totals']> = {},
) =>
  funnelSteps({
    funnel: { views, clicks, siteVisits, orders, revenue: 0 },
    totals: { visits: 0, carts: 0, purchases: 0, revenue: 0, ...totals },
  }).map(({ value, length, share }) => [value, length, share]);

test('shows the share of the previous step, and no bar above 100%', () => {
  // 50 of 10,000 is 0.5%, but the bar is raised to the minimum of 2.
  expect(month(10_000, 50, 0).slice(0, 2)).toEqual([
    [10_000, 100, ''],
    [50, 2, '0.5%'],
  ]);
  expect(month(1000, 25, 0)[1]).toEqual([25, 2.5, '3%']);
  // With no views, 40 visits would give a bar of 4000%, so it is capped.
  expect(month(0, 0, 0, 3, { visits: 40, purchases: 5 })).toEqual([
    [0, 0, ''],
    [0, 0, ''],
    [40, 100, ''],
    [0, 0, '0%'],
    [5, 100, ''],
  ]);
});
