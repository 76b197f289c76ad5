import { soldBill } from '../../tests/examples';
import { queueBill } from '../../tests/queueBill';
import { until } from '../../tests/until';
import { syncStatus } from '../foundation/offline/sync';
import { netStatus } from '../foundation/requests/netStatus';
import { salesPost } from '../foundation/requests/transport';
import { keepToken } from '../foundation/session/token';
import { runWhileSignedIn, startSignedInServices } from '../foundation/session/runWhileSignedIn';
import './services';

const probes = (): number => office.requests.filter((request) => request === 'kq_get_availability').length;

const pass = (seconds: number): void => jest.advanceTimersByTime(seconds * 1000);

async function probed(times: number, online: boolean): Promise<void> {
  await until(() => probes() === times && netStatus.isOnline() === online);
  expect([probes(), netStatus.isOnline()]).toEqual([times, online]);
}

let stop: () => void;
beforeEach(async () => {
  await keepToken(office.tokenFor(3));
  jest.useFakeTimers({
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'nextTick', 'queueMicrotask', 'Date'],
  });
});
afterEach(() => {
  stop();
  jest.useRealTimers();
  netStatus.markOnline();
});

test('looks for the back office every 30 seconds while offline, and stops once it responds', async () => {
  office.faults.add({ on: 'kq', kind: 'drop' });
  stop = startSignedInServices();
  await probed(1, false);
  pass(29);
  await probed(1, false);
  pass(1);
  await probed(2, false);
  office.faults.clear();
  pass(30);
  await probed(3, true);
  pass(90);
  netStatus.markOffline();
  stop();
  pass(90);
  // A request that was still on its way would have arrived before this one.
  await salesPost('kq_get_availability');
  expect(probes()).toBe(4);
});

test('a bill is sent again within a minute after a server error, but not after a refusal', async () => {
  for (const clientRef of ['refused', 'in trouble']) await queueBill({ ...soldBill, clientRef });
  office.faults.add({ on: 'kq_save_bill', kind: 'refuse', error: 'Day is closed.', times: 1 });
  office.faults.add({ on: 'kq_save_bill', kind: 'status', status: 500, times: 1 });
  stop = startSignedInServices();
  await until(() => office.requests.includes('kq_save_bill') && !syncStatus.isRunning());
  expect(office.shop.bills).toHaveLength(0);
  pass(60);
  await until(() => office.shop.bills.length > 0 && !syncStatus.isRunning());
  expect(office.shop.bills.map(({ fields }) => fields.client_ref)).toEqual(['in trouble']);
});

test('a service runs while somebody is signed in, even if it is loaded later, and its failure stops no other', () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const heard: string[] = [];
  const service = (name: string) => () => {
    heard.push(`${name} starts`);
    return () => heard.push(`${name} ends`);
  };
  runWhileSignedIn(() => {
    throw new Error('no such sound');
  });
  runWhileSignedIn(service('orders'));
  expect(heard).toEqual([]);
  stop = startSignedInServices();
  runWhileSignedIn(service('factory'));
  stop();
  startSignedInServices()();
  const once = ['orders starts', 'factory starts', 'orders ends', 'factory ends'];
  expect(heard).toEqual([...once, ...once]);
});
