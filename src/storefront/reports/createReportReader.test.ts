import { fetchPosCatalog, toggleProductBoost } from '../../catalogue/catalogue';
import { productById } from '../../catalogue/productIndex';
import { saveRates } from '../../catalogue/rates/gradeRates';
import { getCached, setCacheScope } from '../../foundation/offline/cache';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { salesReports } from '../analytics/analyticsClient';
import { boostReports } from '../boosts/boostsClient';
import type { ReportRange } from './reportRanges';

const ON = '/api/v1/analytics';
const DAY_MS = 86_400_000;
/** 23:30 in India, which is 18:00 in UTC. */
const EVENING = Date.parse('2027-01-14T23:30:00+05:30');

let now = EVENING;
const asked = (): number => office.requests.length;

beforeEach(async () => {
  now = EVENING;
  jest.spyOn(Date, 'now').mockImplementation(() => now);
  netStatus.markOnline();
  setCacheScope(1);
  await keepToken(office.tokenFor(1, 90 * 86_400));
  salesReports.forget();
  boostReports.forget();
});
afterEach(() => jest.restoreAllMocks());

test('a recent report is reused, unless it is refreshed', async () => {
  const { data } = await salesReports.fetchReport('today');
  expect((await salesReports.fetchReport('today')).data).toBe(data);
  expect(asked()).toBe(1);
  await salesReports.fetchReport('today', true);
  await salesReports.fetchReport('yesterday');
  expect(asked()).toBe(3);
  // Some minutes later: phones that were offline may have sent more sales of yesterday.
  now += DAY_MS / 240;
  await salesReports.fetchReport('yesterday');
  expect(asked()).toBe(4);

  // An hour later it is the next day in India.
  now += DAY_MS / 24;
  await salesReports.fetchReport('today');
  expect(asked()).toBe(5);
});

test('a refused report does not replace the one that was read before', async () => {
  const { data } = await salesReports.fetchReport('today');
  office.faults.add({ kind: 'refuse', error: 'The reports are being counted.', on: ON });
  await expect(salesReports.fetchReport('today', true)).rejects.toThrow('The reports are being counted.');
  await expect(salesReports.fetchReport('yesterday')).rejects.toThrow('The reports are being counted.');
  expect((await salesReports.fetchReport('today')).data).toBe(data);
  expect((await getCached('analytics/today'))?.data).toBe(data);

  office.faults.clear();
  office.faults.add({ kind: 'text', text: '{"success":true}', on: ON });
  await expect(salesReports.fetchReport('last_7d')).rejects.toThrow('no figures');
});

test.each<[string, ReportRange, string, boolean]>([
  ['today’s sales', 'today', '2027-01-15T09:00:00+05:30', false],
  ['yesterday’s sales', 'yesterday', '2027-01-15T09:00:00+05:30', false],
  ['the month’s sales', 'this_month', '2027-01-15T09:00:00+05:30', true],
  ['the month’s sales of the month before', 'this_month', '2027-02-01T09:00:00+05:30', false],
  ['the last 30 days’ sales', 'last_30d', '2027-02-01T09:00:00+05:30', true],
])(
  'offline, the cached report of %s is only shown for the same days',
  async (_name, range, later, stands) => {
    const { data } = await salesReports.fetchReport(range);
    now = Date.parse(later);
    office.faults.add({ kind: 'drop' });
    const read = salesReports.fetchReport(range);
    if (stands) expect(await read).toEqual({ data, fromCache: true, at: EVENING });
    else await expect(read).rejects.toThrow('Check your connection');
  },
);

test('a user does not see the report that another one has read', async () => {
  await salesReports.fetchReport('today');
  setCacheScope(3);
  await keepToken(office.tokenFor(3, 90 * 86_400));
  await expect(salesReports.fetchReport('today')).rejects.toThrow('Your login may not do this.');
  office.faults.add({ kind: 'drop' });
  await expect(salesReports.fetchReport('today')).rejects.toThrow('Check your connection');
});

test('a user without permission for reports stays signed in', async () => {
  office.faults.add({ kind: 'refuse', error: 'Not yours.', status: 401, on: ON, times: 1 });
  await expect(salesReports.fetchReport('today')).rejects.toThrow('Not yours.');
  await expect(salesReports.fetchReport('today')).resolves.toBeTruthy();
});

test('the next report has every changed boost, also if an older answer comes late', async () => {
  const isBoosted = async (): Promise<boolean | undefined> =>
    (await boostReports.fetchReport('last_30d')).data.products.find(({ id }) => id === '101')?.isBoosted;
  expect(await isBoosted()).toBe(false);
  const { data: before } = await boostReports.fetchReport('last_30d');
  office.faults.add({ kind: 'refuse', error: 'Not today.', on: 'kq_toggle', times: 1 });
  await expect(toggleProductBoost(101, true)).rejects.toThrow('Not today.');
  expect((await boostReports.fetchReport('last_30d')).data).toBe(before);

  const release = office.faults.hold('/analytics/ads', 1);
  const late = boostReports.fetchReport('last_30d', true);
  await toggleProductBoost(101, true);
  release();
  await late;
  expect(await isBoosted()).toBe(true);
});

test('the next report has the prices of the rates that were changed here', async () => {
  const priceOf = async (): Promise<number | undefined> =>
    (await boostReports.fetchReport('last_30d')).data.products.find(({ id }) => id === '101')?.price;
  const before = (await priceOf())!;
  const { qualities } = productById((await fetchPosCatalog(true)).products, 101)!;
  await saveRates(qualities.map((grade) => ({ grade, rate: grade.price_per_kg * 2 })));
  expect(await priceOf()).toBe(before * 2);
});
