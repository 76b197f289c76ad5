import { render } from '@testing-library/react-native';
import type { Fault } from '../../../backoffice/faults.ts';
import { soldBill } from '../../../tests/examples';
import { mockSandboxPages } from '../../../tests/mockSandboxPages';
import { until } from '../../../tests/until';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { saveBill, triggerBillPrint } from '../../counter/billing/billing';
import { PrintPackHost } from '../PrintPackHost';
import type * as Guard from '../../foundation/turns/reloadGuard';
import type * as Station from './slipJobs';
import type * as Settings from './stationSettings';

const SETTINGS = { enabled: true, host: process.env.EXPO_PUBLIC_RECEIPT_PRINTER!, port: 9100 };

/** A phone with a print station, which has its own copies of all modules. */
function openStation(name: string) {
  let station!: typeof Station;
  let guard!: typeof Guard;
  let settings!: typeof Settings;
  jest.isolateModules(() => {
    station = require('./slipJobs') as typeof Station;
    guard = require('../../foundation/turns/reloadGuard') as typeof Guard;
    settings = require('./stationSettings') as typeof Settings;
  });
  return {
    mayReload: guard.mayReload,
    host: <PrintPackHost engine={station.slipEngine} />,
    tick: (as = SETTINGS) => station.printDueSlips(name, as),
    waiting: () => settings.waitingSlipsText(settings.useWaitingSlips.getState()),
  };
}

const queue = () => office.shop.printQueue;
const keyOfJob = () => [...queue().keys()][0]!;
let age = 0;
/** By how many seconds the phones' clocks are wrong. */
let wrongBy = 0;
let onRequest: (url: string) => void;

let one: ReturnType<typeof openStation>;
let other: typeof one;

beforeEach(async () => {
  age = wrongBy = 0;
  const start = Math.floor(Date.now() / 1000) * 1000;
  jest.spyOn(Date, 'now').mockImplementation(() => start + (age + wrongBy) * 1000);
  onRequest = () => {};
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    onRequest(String(request[0]));
    const response = await fetch(...request);
    const date = new Date(start + age * 1000).toUTCString();
    return Object.defineProperty(response, 'headers', {
      value: new Headers({ ...Object.fromEntries(response.headers), date }),
    });
  });
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  mockSandboxPages();
  netStatus.markOnline();
  await keepToken(office.tokenFor(3));
  one = openStation('phone:3-one');
  other = openStation('phone:3-other');
  await render(
    <>
      {one.host}
      {other.host}
    </>,
  );
  const { bill_id: id } = await saveBill(soldBill);
  await triggerBillPrint(id, 'cash');
  queue().get(keyOfJob())!.timestamp = Math.floor(start / 1000);
});
afterEach(() => jest.restoreAllMocks());

test('the shop’s computer goes first, then one of two stations prints the slip', async () => {
  age = 7;
  expect(await one.tick()).toBe(0);
  expect(await one.tick({ ...SETTINGS, enabled: false })).toBe(0);
  age = 8;
  const counts = await Promise.all([one.tick(), other.tick(), one.tick()]);
  expect(counts.sort()).toEqual([0, 0, 1]);
  expect(queue().size).toBe(0);
  expect(office.shop.slips).toHaveLength(1);
  expect(office.shop.slips[0]).toMatch(
    /Bill CASH\/4101[^]*Kaju Katli Regular, 250 g +300\.00[^]*TOTAL +Rs 300\.00\nCash +300\.00/,
  );
});

test.each([-3600, 3600])(
  'a phone whose clock is wrong by %d seconds uses the time of the queue',
  async (error) => {
    wrongBy = error;
    age = 7;
    expect(await one.tick()).toBe(0);
    age = 8;
    expect(await one.tick()).toBe(1);
  },
);

test('a slip that another phone has printed meanwhile is not printed again', async () => {
  age = 10;
  const goOn = office.faults.hold('/claim.json', 1);
  const late = one.tick();
  await until(() => office.requests.some((path) => path.includes('/claim.json')));
  expect(await other.tick()).toBe(1);
  goOn();
  expect(await late).toBe(0);
  expect([office.shop.slips.length, queue().size]).toEqual([1, 0]);
});

test('a slip that cannot be removed from the queue is printed only once', async () => {
  age = 10;
  const printed = office.faults.hold('/demo/printers', 1);
  const printing = one.tick();
  await until(() => office.requests.some((path) => path.includes('/demo/printers')));
  // The connection to the queue is lost, but not the one to the printer.
  office.faults.add({ on: 'print_queue', kind: 'drop' });
  expect(one.mayReload()).toBe(false);
  printed();
  expect(await printing).toBe(1);
  expect(one.mayReload()).toBe(true);
  expect([await one.tick(), await other.tick()]).toEqual([0, 0]);
  office.faults.clear();
  expect([await other.tick(), await one.tick()]).toEqual([0, 0]);
  expect([office.shop.slips.length, queue().size]).toEqual([1, 0]);
});

test.each<Fault>([
  { kind: 'drop' },
  { kind: 'lose' },
  { kind: 'cut' },
  { kind: 'status', status: 503 },
  { kind: 'text', text: '<html>Sign in to this Wi-Fi' },
])('exactly one slip is printed, whichever request fails: $kind', async (fault) => {
  const job = queue().get(keyOfJob())!;
  for (let nth = 0, sent = 1; nth < sent; nth++) {
    office.shop.slips = [];
    queue().clear();
    queue().set(`job-${nth}`, { ...job, claim: undefined, timestamp: 0 });
    sent = 0;
    onRequest = (url) => {
      // Leave the connection to the printer alone: after half a slip nobody can know what was printed.
      if (sent++ === nth && !url.includes('/demo/printers')) office.faults.add({ ...fault, times: 1 });
    };
    await one.tick();
    for (let tries = 0; tries < 3; tries++, age += 100) {
      await other.tick();
      await one.tick();
    }
    expect({ nth, slips: office.shop.slips.length, left: queue().size }).toEqual({ nth, slips: 1, left: 0 });
  }
});

test('a phone that is suspended while it draws a slip leaves it to the others', async () => {
  age = 10;
  const wakeUp = office.faults.hold('slip-pack.js', 1);
  const printing = one.tick();
  await until(() => office.requests.some((path) => path.includes('slip-pack.js')));
  age = 110;
  expect(await other.tick()).toBe(1);
  wakeUp();
  expect(await printing).toBe(0);
  expect([office.shop.slips.length, queue().size]).toEqual([1, 0]);
});

test('a slip that is older than the current script does not block the others', async () => {
  const job = queue().get(keyOfJob())!;
  queue().set('old', { ...job, timestamp: 0, data: { ...job.data, pack_version: 'of yesterday' } });
  age = 10;
  expect(await one.tick()).toBe(2);
  expect([office.shop.slips.length, one.waiting()]).toEqual([2, '']);
});

test('a claim is respected for 90 seconds', async () => {
  const job = queue().get(keyOfJob())!;
  job.claim = { by: 'phone:9-x', at: Math.floor(Date.now() / 1000) };
  age = 89;
  expect(await one.tick()).toBe(0);
  age = 90;
  expect(await one.tick()).toBe(1);
});

test('a slip waits for its printer and its script, and is given up if drawing it fails five times', async () => {
  age = 10;
  office.faults.add({ on: 'slip-pack', kind: 'drop' });
  for (let tries = 0; tries < 7; tries++) expect(await one.tick()).toBe(0);
  office.faults.clear();
  for (let tries = 0; tries < 7; tries++)
    expect(await one.tick({ ...SETTINGS, host: '192.168.1.1' })).toBe(0);
  expect(one.waiting()).toBe('1 slip waits. The receipt printer cannot be reached.');
  // The printer accepts connections, but it has no paper.
  office.faults.add({ on: '/demo/printers', kind: 'drop' });
  for (let tries = 0; tries < 7; tries++) expect(await one.tick()).toBe(0);
  expect(one.waiting()).toBe('1 slip waits. The receipt printer has stopped. Look at its paper.');
  office.faults.clear();
  expect(queue().get(keyOfJob())?.status).toBeUndefined();

  queue().get(keyOfJob())!.data!.design = null;
  for (let tries = 0; tries < 5; tries++) {
    expect(queue().get(keyOfJob())?.status).toBeUndefined();
    await one.tick();
    expect(queue().get(keyOfJob())?.claim).toBeUndefined();
  }
  expect(queue().get(keyOfJob())).toMatchObject({ status: 'failed', error: expect.stringContaining('null') });
  expect([await one.tick(), await other.tick()]).toEqual([0, 0]);
  expect(office.shop.slips).toEqual([]);

  // A job without any content also ends up as failed.
  queue().set('empty', { type: 'slip', timestamp: 0 });
  for (let tries = 0; tries < 5; tries++) await one.tick();
  expect(queue().get('empty')).toMatchObject({ status: 'failed' });
});
