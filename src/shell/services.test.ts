import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import { putInFront } from '../platform/appState.web';
import { startServices } from './services';

const PROBE = 'kq_get_availability';
const probes = (): number => office.requests.filter((request) => request === PROBE).length;

/** Lets the intervals run, and gives the requests that they set off time to end. */
async function pass(seconds: number): Promise<void> {
  jest.advanceTimersByTime(seconds * 1000);
  await new Promise((resolve) => setTimeout(resolve, 60));
}

beforeEach(async () => {
  await keepToken(office.tokenFor(3));
  jest.useFakeTimers({
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'nextTick', 'queueMicrotask', 'Date'],
  });
});
afterEach(() => {
  jest.useRealTimers();
  netStatus.markOnline();
});

test('looks for the back office every 30 seconds while offline, and no longer once it answers', async () => {
  office.faults.add({ on: 'kq', kind: 'drop' });
  const stop = startServices(() => {});
  await pass(0);
  expect([probes(), netStatus.isOnline()]).toEqual([1, false]);
  await pass(29);
  expect(probes()).toBe(1);
  await pass(1);
  expect(probes()).toBe(2);
  office.faults.clear();
  await pass(30);
  expect([probes(), netStatus.isOnline()]).toEqual([3, true]);
  await pass(90);
  expect(probes()).toBe(3);
  netStatus.markOffline();
  stop();
  await pass(90);
  expect(probes()).toBe(3);
});

test('reads the staff record at the start and at every return to the front, until sign-out', async () => {
  const refresh = jest.fn();
  const stop = startServices(refresh);
  expect(refresh).toHaveBeenCalledTimes(1);
  putInFront(false);
  expect(refresh).toHaveBeenCalledTimes(1);
  putInFront(true);
  expect(refresh).toHaveBeenCalledTimes(2);
  stop();
  putInFront(true);
  expect(refresh).toHaveBeenCalledTimes(2);
  await pass(0);
});
