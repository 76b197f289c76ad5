import { until } from '../../../tests/until';
import type * as Cache from '../../foundation/offline/cache';
import type * as NetStatus from '../../foundation/requests/netStatus';
import type * as Session from '../../foundation/session/session';
import type * as Token from '../../foundation/session/token';
import type * as Dashboard from './dashboard';

const STATS = '/api/v1/dashboard/stats';
const TREND = '/api/v1/dashboard/trend';
const START = Date.now();

let home: typeof Dashboard;
let isOnline: () => boolean;

/** Loads the modules again, as when the app has just been started, and signs in the owner. */
beforeEach(async () => {
  jest.resetModules();
  home = jest.requireActual<typeof Dashboard>('./dashboard');
  const { netStatus } = jest.requireActual<typeof NetStatus>('../../foundation/requests/netStatus');
  const { keepToken } = jest.requireActual<typeof Token>('../../foundation/session/token');
  isOnline = netStatus.isOnline;
  await keepToken(office.tokenFor(1));
});
afterEach(() => jest.restoreAllMocks());

const secondsLater = (seconds: number): void => {
  jest.spyOn(Date, 'now').mockReturnValue(START + seconds * 1000);
};
const asked = (path: string): number => office.requests.filter((one) => one === path).length;

test('figures are reused for a minute, unless a refresh is requested', async () => {
  secondsLater(0);
  const first = await home.fetchDashboard();
  expect(first).toMatchObject({ fetchedAt: START, ads: { totalSpend: 13570.5 } });
  expect(first.stats.todaySales).toBeGreaterThan(0);
  expect(home.getCachedTrend('this_month')).toEqual(first.stats.graphData);
  expect(home.getCachedTrend('this_week')).toBeNull();

  secondsLater(59);
  expect(await home.fetchDashboard()).toBe(first);
  expect(asked(STATS)).toBe(1);
  await home.fetchDashboard(true);
  expect(asked(STATS)).toBe(2);

  secondsLater(59 + 60);
  await home.fetchDashboard();
  expect(asked(STATS)).toBe(3);

  // The phone's clock has been set back.
  secondsLater(-3600);
  await home.fetchDashboard();
  expect(asked(STATS)).toBe(4);
});

test.each([
  ['a refusal', { kind: 'refuse', error: 'Only the owner can see these figures.' }, /^Only the owner can/],
  ['a missing page', { kind: 'text', status: 404 }, /^HTTP 404$/],
  ['a page in place of figures', { kind: 'text', status: 200 }, /HTTP 200/],
  ['half an answer', { kind: 'text', text: '{"success":true,"data":{"todaySales":4' }, /HTTP 200/],
  ['success without figures', { kind: 'text', text: '{"success":true,"data":[]}' }, /no figures/],
  ['no connection', { kind: 'drop' }, /^Network error/],
] as const)('without a stored copy, %s is an error', async (_, fault, words) => {
  office.faults.add({ on: STATS, ...fault });
  await expect(home.fetchDashboard()).rejects.toThrow(words);
  expect(home.getCachedDashboard()).toBeNull();
});

test.each([
  ['no connection', { kind: 'drop' }, false],
  ['a page in place of figures', { kind: 'text' }, true],
  ['half an answer', { kind: 'text', text: '{"success":true,"data":{"todaySales":4' }, true],
] as const)('with %s, the stored copy is returned with its age', async (_, fault, staysOnline) => {
  secondsLater(0);
  const { stats } = await home.fetchDashboard();
  await home.fetchTrend('this_week');

  secondsLater(7200);
  office.faults.add({ on: '/dashboard/', ...fault });
  const copy = await home.fetchDashboard();
  expect(copy).toMatchObject({ fetchedAt: START + 7_200_000, storedAt: START });
  expect(copy.stats).toEqual({ ...stats, graphData: { ...stats.graphData, storedAt: START } });
  expect(await home.fetchTrend('this_week')).toMatchObject({ storedAt: START });
  expect(isOnline()).toBe(staysOnline);
});

test('a refusal leaves the figures in memory as they are', async () => {
  const held = await home.fetchDashboard();
  const trend = await home.fetchTrend('last_month');
  office.faults.add({ on: '/dashboard/', kind: 'refuse', error: 'Please ask later.' });
  await expect(home.fetchDashboard(true)).rejects.toThrow('Please ask later.');
  await expect(home.fetchTrend('last_month')).rejects.toThrow('Please ask later.');
  expect(home.getCachedDashboard()).toBe(held);
  expect(home.getCachedTrend('last_month')).toBe(trend);
});

test('figures that arrive after signing out are not kept for the next person', async () => {
  const { setCacheScope } = jest.requireActual<typeof Cache>('../../foundation/offline/cache');
  const { logout } = jest.requireActual<typeof Session>('../../foundation/session/session');
  setCacheScope(1);
  const answer = office.faults.hold('/dashboard/');
  const late = [home.fetchDashboard(), home.fetchTrend('this_week')];
  await until(() => asked(STATS) && asked(TREND));
  await logout();
  answer();
  await Promise.all(late);
  expect([home.getCachedDashboard(), home.getCachedTrend('this_week')]).toEqual([null, null]);
});

test('slow figures time out after nine seconds, which does not count as being offline', async () => {
  office.faults.hold(TREND);
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask', 'Date'] });
  const slow = home.fetchTrend('this_week').catch((error: Error) => error.message);
  await jest.advanceTimersByTimeAsync(9_000);
  jest.useRealTimers();
  expect(await slow).toBe('request timed out');
  expect(isOnline()).toBe(true);
});

test('figures that an older back office does not send count as zero', async () => {
  const reply = {
    success: true,
    data: { todaySales: '1250.50', graphData: { range: 'this_week', data: [1] } },
  };
  office.faults.add({ on: STATS, kind: 'text', text: JSON.stringify(reply) });
  const { stats } = await home.fetchDashboard();
  expect(stats).toMatchObject({ todaySales: 1250.5, payable: { total: 0 }, recentBills: [] });
  expect(home.getCachedTrend('this_week')).toMatchObject({ data: [1], labels: [] });
  expect(home.getCachedTrend('this_month')).toBeNull();
});
