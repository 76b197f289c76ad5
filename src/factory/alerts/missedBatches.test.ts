import { netStatus } from '../../foundation/requests/netStatus';
import { loginWithPin, logout } from '../../foundation/session/session';
import { onIncomingFactoryBatch } from '../../ringing/notificationEvents';
import { stopUnlessOrders } from '../../ringing/rings';
import { loadFactoryBatches } from '../batch/batches';
import { checkMissedFactoryBatches } from './missedBatches';

const MANAGER = 2;
const SALESMAN = 3;
const COOK = 6;

/** The back office calls late what was to be ready before its own today. */
const YEAR = new Date().getFullYear() + 1;

const called: string[] = [];
onIncomingFactoryBatch.add(({ batch_no }) => called.push(batch_no));

type Batch = (typeof office.shop.factory.batches)[number];

/** The kitchen's only batches, all waiting. Each test has batches of its own: who was called is remembered. */
let next = 1;
function waitFor(...changes: Partial<Batch>[]): string[] {
  const [some] = office.shop.factory.batches;
  office.shop.factory.batches = changes.map((change) => ({
    ...some!,
    id: next++,
    priority: 'normal',
    staff_ids: [],
    ready_by: `${YEAR}-12-25 23:00:00`,
    ...change,
  }));
  return office.shop.factory.batches.map(({ id }) => `B-${id}`);
}

/** By the phone's own clock, which stands in New York: India is ten and a half hours ahead. */
const at = (hour: number, minute = 0): Date => new Date(YEAR, 11, 25, hour, minute);

async function check(time: Date): Promise<string[]> {
  called.length = 0;
  jest.setSystemTime(time);
  await checkMissedFactoryBatches();
  stopUnlessOrders();
  return [...called];
}

const signIn = (id: number) => loginWithPin(`982001000${id}`, '2468');

beforeEach(async () => {
  jest.useFakeTimers({ now: at(12), doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  netStatus.markOnline();
  await signIn(COOK);
});
afterEach(async () => {
  jest.useRealTimers();
  await logout();
});

test.each([
  [at(7, 59), false],
  [at(8), true],
  [at(21, 59), true],
  [at(22), false],
])('at %s somebody is called: %s', async (time, isCalled) => {
  const batches = waitFor({});
  expect(await check(time)).toEqual(isCalled ? batches : []);
});

test.each<[string, number, Partial<Batch>, boolean]>([
  ['a cook, for anybody’s batch', COOK, {}, true],
  ['a cook, for a batch without a time', COOK, { ready_by: '' }, true],
  ['a cook, for one of their own', COOK, { staff_ids: [6, 21] }, true],
  ['a cook, for somebody else’s', COOK, { staff_ids: [21] }, false],
  ['a cook, for tomorrow’s', COOK, { ready_by: `${YEAR}-12-26 08:00:00` }, false],
  ['a cook, for one that was accepted', COOK, { status: 'accepted' }, false],
  ['a manager, for anybody’s', MANAGER, {}, false],
  ['a manager, for their own', MANAGER, { staff_ids: [2] }, true],
  ['a salesman without the factory’s page', SALESMAN, {}, false],
])('is called again: %s', async (_who, id, batch, isCalled) => {
  await signIn(id);
  const batches = waitFor(batch);
  expect(await check(at(12))).toEqual(isCalled ? batches : []);
});

test('a salesman who has the factory’s page is called, and tomorrow begins in India', async () => {
  office.shop.staff[2]!.permissions.page_factory = 1;
  await signIn(SALESMAN);
  const batches = waitFor({ ready_by: `${YEAR}-12-26 08:00:00` });
  expect(await check(at(14))).toEqual(batches);
});

test('the latest batch comes first, then the most urgent; each rests for three minutes', async () => {
  const [urgent, late, high] = waitFor(
    { priority: 'urgent' },
    { ready_by: '2020-01-01 10:00:00' },
    { priority: 'high' },
  );
  expect(await check(at(12))).toEqual([late]);
  expect(await check(at(12, 2))).toEqual([]);
  office.shop.factory.batches[1]!.status = 'accepted';
  expect(await check(at(12, 3))).toEqual([urgent]);
  office.shop.factory.batches[0]!.status = 'accepted';
  expect(await check(at(12, 6))).toEqual([high]);
});

test('an old list calls nobody: somebody may have accepted the batch long ago', async () => {
  waitFor({});
  await loadFactoryBatches();
  office.faults.add({ on: 'kq_get_factory_batches', kind: 'drop' });
  expect(await check(at(12))).toEqual([]);
});
