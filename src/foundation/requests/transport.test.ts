import type { Fault } from '../../../backoffice/faults.ts';
import { clock } from '../../platform/clock';
import { keepToken } from '../session/token';
import { isNetworkError, isRefusal, NoAnswerError } from './failures';
import { netStatus } from './netStatus';
import { formInit, jsonRequest, salesPost, timedFetch } from './transport';
import { API_BASE_URL } from '../config';

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  netStatus.markOnline();
});

const ACTION = 'kq_get_availability';

/** Ways in which a request can fail, with the expected message, online status and kind of error. */
test.each<[string, Fault, string, { online: boolean; refused: boolean; network: boolean }]>([
  [
    'a refusal',
    { kind: 'refuse', error: 'Day is closed.' },
    'Day is closed.',
    { online: true, refused: true, network: false },
  ],
  [
    'a refusal with digits that look like a status',
    { kind: 'refuse', error: 'Only 1502 g left', status: 500 },
    'Only 1502 g left',
    { online: true, refused: true, network: false },
  ],
  [
    'a refusal without a reason',
    { kind: 'refuse', error: '', status: 422 },
    `${ACTION} failed (HTTP 422)`,
    { online: true, refused: true, network: false },
  ],
  [
    'a gateway that answers for a back office that is away',
    { kind: 'status', status: 503 },
    `${ACTION} failed (HTTP 503)`,
    { online: true, refused: false, network: true },
  ],
  [
    'a page instead of JSON',
    { kind: 'text' },
    `${ACTION}: server sent no JSON (HTTP 200)`,
    { online: true, refused: false, network: false },
  ],
  [
    'an empty record',
    { kind: 'text', text: 'null' },
    `${ACTION} failed (HTTP 200)`,
    { online: true, refused: false, network: false },
  ],
  [
    'a page of the gateway',
    { kind: 'text', status: 502 },
    `${ACTION}: server sent no JSON (HTTP 502)`,
    { online: true, refused: false, network: true },
  ],
  [
    'a line that is lost before the answer',
    { kind: 'lose' },
    'Network error. Check your connection.',
    { online: false, refused: false, network: true },
  ],
  [
    'a line that breaks while the answer comes',
    { kind: 'cut' },
    'Network error. Check your connection.',
    { online: true, refused: false, network: true },
  ],
  [
    'silence',
    { kind: 'delay', ms: 1500 },
    `${ACTION}: request timed out after 0s`,
    { online: false, refused: false, network: true },
  ],
])('%s', async (_name, fault, message, seen) => {
  office.faults.add(fault);
  // Long enough for a busy machine, except in the case that tests the time-out.
  const timeoutMs = fault.kind === 'delay' ? 150 : 10_000;
  const error: unknown = await salesPost(ACTION, {}, { timeoutMs }).catch((thrown: unknown) => thrown);
  expect((error as Error).message).toBe(message);
  expect({ online: netStatus.isOnline(), refused: isRefusal(error), network: isNetworkError(error) }).toEqual(
    seen,
  );
});

test.each([
  ['signs that separate fields', '2 kg + 10% off & more = ₹20', undefined],
  ['Hindi and an emoji', 'काजू कतली 🎁', undefined],
  ['half an emoji, from a text that was cut off', 'Kaju \uD83C', 'Kaju \uFFFD'],
])('a form arrives as it was entered: %s', (_, note, arrived = note) => {
  const { body } = formInit({ action: 'kq_save', note });
  expect(Object.fromEntries(new URLSearchParams(body as string))).toEqual({
    action: 'kq_save',
    note: arrived,
  });
});

test('returns the payload, or the whole reply if there is none', async () => {
  office.faults.add({ kind: 'text', text: '{"success":1,"data":null}', times: 1 });
  expect(await salesPost(ACTION)).toBeNull();
  office.faults.add({ kind: 'text', text: '{"success":1,"count":3}', times: 1 });
  expect(await salesPost(ACTION)).toEqual({ success: 1, count: 3 });
});

test('a lost connection marks the app offline, and any response online again', async () => {
  const heard: boolean[] = [];
  const remove = netStatus.subscribe((online) => heard.push(online));
  office.faults.add({ kind: 'drop', times: 2 });
  await expect(jsonRequest('/orders')).rejects.toThrow(NoAnswerError);
  await expect(timedFetch(API_BASE_URL)).rejects.toThrow(NoAnswerError);
  expect(netStatus.isOnline()).toBe(false);
  expect((await timedFetch(`${API_BASE_URL}/nowhere`)).status).toBe(404);
  expect(netStatus.isOnline()).toBe(true);
  expect(heard).toEqual([false, true]);
  remove();
});

test('errors of other libraries are recognised by their message', () => {
  const network = [
    'Network request failed',
    'Failed to fetch',
    'The operation was aborted',
    'connect ECONNREFUSED 10.0.0.1',
  ];
  expect(network.map((words) => isNetworkError(new Error(words)))).toEqual(network.map(() => true));
  expect([new Error('Invalid OTP code.'), undefined, null].map(isNetworkError)).toEqual([
    false,
    false,
    false,
  ]);
});

test('the app uses the back office’s time, not the phone’s or that of another server', async () => {
  const shopTime = Date.now();
  /** Minutes by which the date of the responses is wrong. */
  let wrongBy = 0;
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const response = await fetch(...request);
    response.headers.set('Date', new Date(shopTime + wrongBy * 60_000).toUTCString());
    return response;
  });
  const minutesOff = async (): Promise<number> => {
    await salesPost('kq_staff_heartbeat').catch(() => {});
    return Math.abs(Math.round((clock.now() - shopTime) / 60_000));
  };
  const phones = jest.spyOn(Date, 'now');
  for (const minutes of [10, -10, 0]) {
    phones.mockReturnValue(shopTime + minutes * 60_000);
    expect(await minutesOff()).toBe(0);
  }
  wrongBy = 60;
  office.faults.add({ kind: 'text', times: 1 });
  expect(await minutesOff()).toBe(0);
  jest.restoreAllMocks();
});

test('unchanged data is not sent again (304), and another user does not get the cached answer', async () => {
  const statuses: number[] = [];
  // One token for the whole test, because each second a new one would be different.
  const token = office.tokenFor(1);
  await keepToken(token);
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const response = await fetch(...request);
    statuses.push(response.status);
    return response;
  });
  for (const ask of [() => salesPost('kq_get_orders'), () => jsonRequest('/orders')]) {
    const first = await ask();
    expect(await ask()).toBe(first);
    office.shop.orders[0]!.status = office.shop.orders[0]!.status === 'ready' ? 'preparing' : 'ready';
    expect(await ask()).not.toEqual(first);
    await keepToken(office.tokenFor(3));
    await ask();
    await keepToken(token);
  }
  expect(statuses).toEqual([200, 304, 200, 200, 200, 304, 200, 200]);
  // A server that refuses the ETag is asked again without it.
  office.faults.add({ on: 'kq_get_orders', kind: 'status', status: 412, times: 1 });
  await salesPost('kq_get_orders');
  expect(statuses.slice(8)).toEqual([412, 200]);
  jest.restoreAllMocks();
});
