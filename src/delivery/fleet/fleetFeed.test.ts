import { inspect } from 'node:util';
import { report } from '../../../backoffice/fleet.ts';
import { until } from '../../../tests/until';
import { FLEET_CREDENTIAL } from '../../foundation/config';
import { fetchRiderFixes, streamRiderFixes } from './fleetFeed';

const HERE = { lat: 18.5, lng: 73.8 };

const ends: (() => void)[] = [];
function follow() {
  const heard: unknown[] = [];
  const feed = streamRiderFixes({
    onFixes: (fixes) =>
      heard.push(
        Object.entries(fixes)
          .map(([id, { lat }]) => `${id} at ${lat}`)
          .join(),
      ),
    onStatus: (status) => heard.push(status),
  });
  ends.push(feed.close);
  return { heard, close: feed.close };
}

let warned: jest.SpyInstance;
beforeEach(() => {
  warned = jest.spyOn(console, 'warn').mockImplementation();
});
afterEach(() => {
  for (const end of ends.splice(0)) end();
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('reports every move, also after a dropped connection', async () => {
  report(office.shop, 5, HERE);
  const { heard } = follow();
  await until(() => heard.length === 3);
  report(office.shop, 21, { ...HERE, lat: 18.6 });
  await until(() => heard.length === 4);
  for (const hangUp of office.shop.fleet.listeners.values()) hangUp();
  report(office.shop, 5, { ...HERE, lat: 18.7 });
  await until(() => heard.length === 8);
  expect(heard).toEqual([
    'connecting',
    'open',
    '5 at 18.5',
    '5 at 18.5,21 at 18.6',
    'closed',
    'connecting',
    'open',
    '5 at 18.7,21 at 18.6',
  ]);
});

test('a failed read returns null, not an empty fleet', async () => {
  report(office.shop, 5, HERE);
  const asked = jest.spyOn(globalThis, 'fetch');
  expect(await fetchRiderFixes()).toMatchObject({ 5: HERE });
  const slow = office.faults.hold('delivery_boys');
  const both = Promise.all([fetchRiderFixes(), fetchRiderFixes()]);
  slow();
  office.faults.clear();
  expect(await both).toMatchObject([{ 5: HERE }, { 5: HERE }]);
  expect(asked).toHaveBeenCalledTimes(2);
  // Otherwise the phone would store the answer with its URL, which contains the credential.
  expect(asked.mock.calls[0]?.[1]?.headers).toMatchObject({ 'Cache-Control': 'no-store' });
  for (const fault of [{ kind: 'drop' }, { kind: 'status', status: 401 }, { kind: 'text' }] as const) {
    office.faults.add({ ...fault, times: 1 });
    expect(await fetchRiderFixes()).toBeNull();
  }
  office.shop.fleet.node = {};
  expect(await fetchRiderFixes()).toEqual({});

  // Some JavaScript engines put the URL into the error message.
  asked.mockImplementation((url) => Promise.reject(new TypeError(`No answer from ${String(url)}`)));
  expect(await fetchRiderFixes()).toBeNull();
  expect(asked.mock.lastCall?.[0]).toContain(FLEET_CREDENTIAL);
  expect(inspect(warned.mock.calls, { depth: null })).not.toContain(FLEET_CREDENTIAL);
});

/**
 * Fakes a database that answers each connection with this status and these events, and then sends keep-alive
 * events every 30 seconds.
 */
function answer(status: number, ...events: [name: string, data: string][]) {
  const opened: number[] = [];
  const bytes = (text: string) => ({ done: false, value: new TextEncoder().encode(text) });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    opened.push(Date.now());
    const parts = events.map(([name, data]) => bytes(`event: ${name}\ndata: ${data}\n\n`));
    const read = () =>
      parts.length
        ? Promise.resolve(parts.shift())
        : new Promise((resolve) =>
            setTimeout(() => resolve(bytes('event: keep-alive\ndata: null\n\n')), 30_000),
          );
    return { status, ok: status < 300, body: { getReader: () => ({ read }) } } as unknown as Response;
  });
  return opened;
}
const pass = (seconds: number) => jest.advanceTimersByTimeAsync(seconds * 1000);
/** The seconds between two connections. */
const pauses = (opened: number[]) => opened.slice(1).map((at, nth) => Math.round((at - opened[nth]!) / 1000));

test('reconnects after longer and longer pauses, until data arrives', async () => {
  jest.useFakeTimers();
  const refused = answer(401);
  const { heard, close } = follow();
  await pass(92);
  expect(pauses(refused)).toEqual([1, 2, 4, 8, 16, 30, 30]);
  expect(new Set(heard)).toEqual(new Set(['connecting', 'closed']));

  const revoked = answer(
    200,
    ['put', JSON.stringify({ path: '/', data: { 5: HERE } })],
    ['auth_revoked', 'null'],
  );
  await pass(32);
  expect(pauses(revoked)).toEqual([1, 1, 1]);
  expect(heard).toContain('5 at 18.5');

  const count = heard.length;
  close();
  await pass(60);
  expect([heard.length, revoked.length]).toEqual([count, 4]);
});

test('a connection is renewed after 15 minutes, and survives events that cannot be read', async () => {
  jest.useFakeTimers();
  const [put, more] = [{ 5: HERE }, { 21: HERE }].map((data) => JSON.stringify({ path: '/', data }));
  const opened = answer(
    200,
    ['put', put!],
    ['put', 'null'],
    ['put', '{'],
    ['other', more!],
    ['patch', more!],
  );
  const { heard } = follow();
  await pass(899);
  expect(heard).toEqual(['connecting', 'open', '5 at 18.5,21 at 18.5']);
  expect(warned).toHaveBeenCalledTimes(2);
  await pass(3);
  expect(pauses(opened)).toEqual([901]);
});
