import { act, renderHook, waitFor } from '@testing-library/react-native';
import { settle } from '../../../tests/settle';
import { putInFront } from '../../platform/appState.web';
import { cachedFetch } from '../offline/cache';
import { probe } from '../offline/probe';
import { netStatus } from '../requests/netStatus';
import { jsonRequest, salesPost } from '../requests/transport';
import { keepToken } from '../session/token';
import { usePageData } from './usePageData';

const LOST = 'Network error. Check your connection.';
const BILLS = 'kq_get_recent_bills';
const STATS = 'dashboard/stats';

const readBills = () => salesPost(BILLS);
/** Keeps a lost line to itself. */
const readStats = () => jsonRequest(`/${STATS}`, { quiet: true });

const readings = (name: string): number => office.requests.filter((asked) => asked.includes(name)).length;
/** Somebody else hears from the back office, and then whoever waits for that has time to ask. */
const lineIsBack = () => settle(() => probe(5_000));

const open = (read: () => Promise<unknown>) =>
  renderHook(({ active }: { active: boolean }) => usePageData({ active, read, otherwise: 'Not read' }), {
    initialProps: { active: true },
  });

beforeEach(() => keepToken(office.tokenFor(1)));
afterEach(() => {
  putInFront(true);
  netStatus.markOnline();
  jest.useRealTimers();
});

test.each([
  ['that tells the app', BILLS, readBills],
  ['that keeps it to itself', STATS, readStats],
])('what a lost line kept back, %s, is read once when it is there again', async (_which, name, read) => {
  office.faults.add({ kind: 'drop' });
  const { result } = await open(read);
  await waitFor(() => expect([netStatus.isOnline(), result.current.error]).toEqual([false, LOST]));
  office.faults.clear();
  const answer = office.faults.hold(name);
  await lineIsBack();
  await lineIsBack();
  // The reason stands until there is something better.
  expect(result.current).toMatchObject({ error: LOST, refreshing: false });
  answer();
  await waitFor(() => expect(result.current).toMatchObject({ error: '', data: expect.anything() }));
  netStatus.markOffline();
  await lineIsBack();
  expect(readings(name)).toBe(2);
});

test("the phone's copy gives way to news when the line is back", async () => {
  let told = 1;
  const read = async () =>
    (await cachedFetch('shown', async () => ({ told, bills: await readBills() }))).data;
  await read();
  office.faults.add({ kind: 'drop' });
  const { result } = await open(read);
  await waitFor(() => expect(result.current).toMatchObject({ data: { told: 1 }, error: '' }));
  office.faults.clear();
  told = 2;
  await lineIsBack();
  expect(result.current.data).toMatchObject({ told: 2 });
});

test.each([
  ['was refused', { kind: 'refuse', error: 'Not yours.' }],
  ['came as nonsense', { kind: 'text' }],
] as const)('what %s is left to whoever asks again', async (_how, fault) => {
  office.faults.add({ on: BILLS, ...fault });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).not.toBe(''));
  netStatus.markOffline();
  await lineIsBack();
  expect(readings(BILLS)).toBe(1);
});

test('nothing is read for a page or an app that is not in front, and at once when they are', async () => {
  office.faults.add({ kind: 'drop' });
  const { result, rerender } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe(LOST));
  putInFront(false);
  office.faults.clear();
  await lineIsBack();
  expect(readings(BILLS)).toBe(1);
  await rerender({ active: false });
  await settle(() => putInFront(true));
  expect(readings(BILLS)).toBe(1);
  await rerender({ active: true });
  await waitFor(() => expect(result.current.error).toBe(''));
  expect(readings(BILLS)).toBe(2);
});

test('whoever alone gets no answer asks after a longer rest each time, however often others are answered', async () => {
  // Only what measures the rest stands still.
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
      await lineIsBack();
    }
    expect(readings(BILLS)).toBe(times);
  }
});

test('somebody who asks first is not asked after, and a change does not end the waiting', async () => {
  office.faults.add({ kind: 'drop' });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe(LOST));
  office.faults.clear();
  await settle(() => result.current.reload());
  expect(readings(BILLS)).toBe(2);

  office.faults.add({ kind: 'drop' });
  await settle(() => result.current.reload());
  office.faults.clear();
  // A write is answered, which brings a reading that may not know of it.
  await act(() => probe(5_000));
  await act(() => result.current.change((bills) => bills));
  await waitFor(() => expect(result.current.error).toBe(''));
});

test('another try is offered after every failure but one: whoever may not see it is refused each time', async () => {
  office.faults.add({ kind: 'refuse', error: 'The books are being closed.', times: 1 });
  const { result } = await open(readBills);
  await waitFor(() => expect(result.current.error).toBe('The books are being closed.'));
  office.faults.add({ kind: 'refuse', status: 403, error: 'Only the owner may see this.', times: 1 });
  await settle(() => result.current.retry?.());
  expect(result.current).toMatchObject({ error: 'Only the owner may see this.', retry: undefined });
});

test('a page that is left open is read anew by itself in the morning, and when somebody comes back to it', async () => {
  // The phone's clock, and the timers that look at it.
  jest.useFakeTimers({
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'nextTick', 'queueMicrotask', 'performance'],
    now: Date.parse('2026-12-31T23:57:00+05:30'),
  });
  await keepToken(office.tokenFor(1, 90 * 86_400));
  const { result } = await open(readBills);
  await settle();
  const pass = (minutes: number) => settle(() => void jest.advanceTimersByTime(60_000 * minutes));
  await pass(2);
  expect(readings(BILLS)).toBe(1);
  await pass(1);
  expect(readings(BILLS)).toBe(2);

  const leaveFor = async (minutes: number): Promise<void> => {
    putInFront(false);
    await pass(minutes);
    await settle(() => putInFront(true));
  };
  await leaveFor(2);
  expect(readings(BILLS)).toBe(2);
  // The phone has not found its line yet, for which nobody is to blame.
  office.faults.add({ kind: 'drop' });
  await leaveFor(6);
  expect(readings(BILLS)).toBe(3);
  expect(result.current).toMatchObject({ error: '', data: expect.anything() });
  office.faults.clear();
  await lineIsBack();
  expect(readings(BILLS)).toBe(4);
});
