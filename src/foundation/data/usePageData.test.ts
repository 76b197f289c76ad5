import { act, renderHook, waitFor } from '@testing-library/react-native';
import { settle } from '../../../tests/settle';
import { setInForeground } from '../../platform/appState.web';
import { cachedFetch } from '../offline/cache';
import { testConnection } from '../offline/testConnection';
import { netStatus } from '../requests/netStatus';
import { jsonRequest, salesPost } from '../requests/transport';
import { keepToken } from '../session/token';
import { usePageData } from './usePageData';

const LOST = 'Network error. Check your connection.';
const BILLS = 'kq_get_recent_bills';
const STATS = 'dashboard/stats';

const readBills = () => salesPost(BILLS);
/** A request that does not report a lost connection to `netStatus`. */
const readStats = () => jsonRequest(`/${STATS}`, { ignoresNetStatus: true });

const requestsTo = (name: string): number => office.requests.filter((asked) => asked.includes(name)).length;
/** Marks the app online through an answer to another request, and waits for the reads that this starts. */
const reconnect = () => settle(() => testConnection(5_000));

const open = (read: () => Promise<unknown>) =>
  renderHook(({ active }: { active: boolean }) => usePageData({ active, read, fallbackError: 'Not read' }), {
    initialProps: { active: true },
  });

beforeEach(() => keepToken(office.tokenFor(1)));
afterEach(() => {
  setInForeground(true);
  netStatus.markOnline();
  jest.useRealTimers();
});

test.each([
  ['that tells the app', BILLS, readBills],
  ['that keeps it to itself', STATS, readStats],
])(
  'a read without a connection (%s) is repeated once when the connection is back',
  async (_which, name, read) => {
    office.faults.add({ kind: 'drop' });
    const { result } = await open(read);
    await waitFor(() => expect([netStatus.isOnline(), result.current.error]).toEqual([false, LOST]));
    office.faults.clear();
    const answer = office.faults.hold(name);
    await reconnect();
    await reconnect();
    // The error stays until the repeated read has an answer.
    expect(result.current).toMatchObject({ error: LOST, refreshing: false });
    answer();
    await waitFor(() => expect(result.current).toMatchObject({ error: '', data: expect.anything() }));
    netStatus.markOffline();
    await reconnect();
    expect(requestsTo(name)).toBe(2);
  },
);

test('cached data is replaced when the connection is back', async () => {
  let told = 1;
  const read = async () =>
    (await cachedFetch('shown', async () => ({ told, bills: await readBills() }))).data;
  await read();
  office.faults.add({ kind: 'drop' });
  const { result } = await open(read);
  await waitFor(() => expect(result.current).toMatchObject({ data: { told: 1 }, error: '' }));
  office.faults.clear();
  told = 2;
  await reconnect();
  expect(result.current.data).toMatchObject({ told: 2 });
});

test.each([
  ['was refused', { kind: 'refuse', error: 'Not yours.' }],
  ['came as nonsense', { kind: 'text' }],
] as const)('a read that %s is not repeated automatically', async (_how, fault) => {
  office.faults.add({ on: BILLS, ...fault });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).not.toBe(''));
  netStatus.markOffline();
  await reconnect();
  expect(requestsTo(BILLS)).toBe(1);
});

test('a read is repeated only while the page and the app are in the foreground', async () => {
  office.faults.add({ kind: 'drop' });
  const { result, rerender } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe(LOST));
  setInForeground(false);
  office.faults.clear();
  await reconnect();
  expect(requestsTo(BILLS)).toBe(1);
  await rerender({ active: false });
  await settle(() => setInForeground(true));
  expect(requestsTo(BILLS)).toBe(1);
  await rerender({ active: true });
  await waitFor(() => expect(result.current.error).toBe(''));
  expect(requestsTo(BILLS)).toBe(2);
});

test('a read that fails while other requests succeed is repeated at growing intervals', async () => {
  // Fakes only `performance`, which measures the intervals.
  jest.useFakeTimers({
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'nextTick', 'queueMicrotask', 'Date'],
  });
  office.faults.add({ on: BILLS, kind: 'drop' });
  await open(readBills);
  await settle();
  for (const [seconds, times] of [
    [0, 2],
    [4, 2],
    [1, 3],
    [9, 3],
    [1, 4],
    [19, 4],
    [1, 5],
  ] as const) {
    jest.advanceTimersByTime(1000 * seconds);
    for (let flip = 0; flip < 3; flip++) {
      netStatus.markOffline();
      await reconnect();
    }
    expect(requestsTo(BILLS)).toBe(times);
  }
});

test('a manual reload replaces the automatic one, and a local change does not cancel it', async () => {
  office.faults.add({ kind: 'drop' });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe(LOST));
  office.faults.clear();
  await settle(() => result.current.reload());
  expect(requestsTo(BILLS)).toBe(2);

  office.faults.add({ kind: 'drop' });
  await settle(() => result.current.reload());
  office.faults.clear();
  // The answer to a write marks the app online, which repeats the read. That read may return the data from
  // before the write.
  await act(() => testConnection(5_000));
  await act(() => result.current.change((bills) => bills));
  await waitFor(() => expect(result.current.error).toBe(''));
});

test('a retry is offered after every failure except a missing permission', async () => {
  office.faults.add({ kind: 'refuse', error: 'The books are being closed.', times: 1 });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe('The books are being closed.'));
  office.faults.add({ kind: 'refuse', status: 403, error: 'Only the owner may see this.', times: 1 });
  await settle(() => result.current.retry?.());
  expect(result.current).toMatchObject({ error: 'Only the owner may see this.', retry: undefined });
});

test('an open page is read again when a new day begins, and on return to the app after some minutes', async () => {
  // Fakes the clock and the intervals that check it.
  jest.useFakeTimers({
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'nextTick', 'queueMicrotask', 'performance'],
    now: Date.parse('2026-12-31T23:57:00+05:30'),
  });
  await keepToken(office.tokenFor(1, 90 * 86_400));
  const { result } = await open(readBills);
  await settle();
  const pass = (minutes: number) => settle(() => void jest.advanceTimersByTime(60_000 * minutes));
  await pass(2);
  expect(requestsTo(BILLS)).toBe(1);
  await pass(1);
  expect(requestsTo(BILLS)).toBe(2);

  const leaveFor = async (minutes: number): Promise<void> => {
    setInForeground(false);
    await pass(minutes);
    await settle(() => setInForeground(true));
  };
  await leaveFor(2);
  expect(requestsTo(BILLS)).toBe(2);
  // The phone is not connected yet. No error is shown, as the user has not asked for anything.
  office.faults.add({ kind: 'drop' });
  await leaveFor(6);
  expect(requestsTo(BILLS)).toBe(3);
  expect(result.current).toMatchObject({ error: '', data: expect.anything() });
  office.faults.clear();
  await reconnect();
  expect(requestsTo(BILLS)).toBe(4);
});
