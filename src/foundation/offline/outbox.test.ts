import type { Fault } from '../../../backoffice/faults.ts';
import { connectionLostError } from '../../../tests/phoneErrors';
import { waitForAnswers } from '../../../tests/phoneFetch';
import { signIn } from '../../../tests/signIn';
import { until } from '../../../tests/until';
import { keyValue } from '../../platform/keyValue';
import { netStatus } from '../requests/netStatus';
import { jsonRequest } from '../requests/transport';
import { logout } from '../session/session';
import { forgetToken, getToken, keepToken } from '../session/token';
import {
  createOutbox,
  type NewOutboxJob,
  outbox as appOutbox,
  type Outbox,
  type OutboxEvent,
  registerBodyBuilder,
  registerBookedHandler,
} from './outbox';

const KEY = '@kvr_outbox_v1';

const job = (action: string, more?: Partial<NewOutboxJob>): NewOutboxJob => ({
  id: `job ${action}`,
  kind: 'action',
  action,
  record: null,
  label: action,
  page: 'stock',
  ...more,
});
const NO_ANSWER = 'The back office gave no proper answer (HTTP 500)';
const SIGN_IN_AGAIN: Fault = { kind: 'refuse', error: 'Please sign in again.', status: 401 };
const [first, second, third] = ['kq_get_availability', 'kq_staff_heartbeat', 'kq_log_disconnect'] as const;

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await keyValue.remove(KEY);
  await signIn(3);
  netStatus.markOnline();
});
afterEach(() => jest.restoreAllMocks());

type Outcome = {
  fault: Fault;
  /** What happens to the request that tells an invalid token from a missing permission. */
  tokenCheck?: Fault;
  dropOnRefusal?: boolean;
  answer: { applied: number; failed: number };
  /** Action, status and last error of the remaining jobs, in order. */
  left: [string, string, string?][];
  refused?: string;
  endsOnline?: boolean;
};

test.each<[string, Outcome]>([
  [
    'no connection',
    {
      fault: { kind: 'drop' },
      answer: { applied: 1, failed: 0 },
      left: [
        [second, 'pending', 'Network error. Check your connection.'],
        [third, 'pending'],
      ],
      endsOnline: false,
    },
  ],
  [
    'a gateway without its back office',
    {
      fault: { kind: 'text', status: 503 },
      answer: { applied: 1, failed: 0 },
      left: [
        [second, 'pending', 'The back office gave no proper answer (HTTP 503)'],
        [third, 'pending'],
      ],
      endsOnline: false,
    },
  ],
  [
    'an unreadable answer',
    {
      fault: { kind: 'text', status: 500 },
      answer: { applied: 2, failed: 0 },
      left: [[second, 'pending', NO_ANSWER]],
    },
  ],
  [
    'a back office that fails without a word',
    {
      fault: { kind: 'status', status: 500 },
      answer: { applied: 2, failed: 0 },
      left: [[second, 'pending', NO_ANSWER]],
    },
  ],
  [
    'a refusal that reads like a lost connection',
    {
      fault: { kind: 'refuse', error: 'Only 1502 g left' },
      answer: { applied: 2, failed: 1 },
      left: [[second, 'failed', 'Only 1502 g left']],
      refused: 'Only 1502 g left',
    },
  ],
  [
    'a refusal of a job that may go',
    {
      fault: { kind: 'refuse', error: 'Already done', status: 403 },
      dropOnRefusal: true,
      answer: { applied: 2, failed: 0 },
      left: [],
      refused: 'Already done',
    },
  ],
  [
    'a token that has run out',
    {
      fault: SIGN_IN_AGAIN,
      tokenCheck: SIGN_IN_AGAIN,
      answer: { applied: 1, failed: 0 },
      left: [
        [second, 'pending', 'Please sign in again.'],
        [third, 'pending'],
      ],
    },
  ],
  [
    'a token that has run out, which form actions tell without a status',
    {
      fault: SIGN_IN_AGAIN,
      tokenCheck: { kind: 'refuse', error: 'Unauthorized' },
      answer: { applied: 1, failed: 0 },
      left: [
        [second, 'pending', 'Please sign in again.'],
        [third, 'pending'],
      ],
    },
  ],
  [
    'a token that may have run out, and then no connection',
    {
      fault: SIGN_IN_AGAIN,
      tokenCheck: { kind: 'drop' },
      answer: { applied: 1, failed: 0 },
      left: [
        [second, 'pending', 'Network error. Check your connection.'],
        [third, 'pending'],
      ],
      endsOnline: false,
    },
  ],
  [
    'a missing permission with the status of a token that has run out',
    {
      fault: SIGN_IN_AGAIN,
      answer: { applied: 2, failed: 1 },
      left: [[second, 'failed', 'Please sign in again.']],
      refused: 'Please sign in again.',
    },
  ],
])(
  'flush: the second of three jobs meets %s',
  async (_, { fault, tokenCheck, dropOnRefusal, endsOnline = true, ...expected }) => {
    const outbox = createOutbox();
    for (const action of [first, second, third]) await outbox.enqueue(job(action, { dropOnRefusal }));
    const events: OutboxEvent[] = [];
    outbox.subscribe((event) => events.push(event));
    office.faults.add({ ...fault, on: second });
    if (tokenCheck) office.faults.add({ ...tokenCheck, on: 'kq_get_my_permissions' });

    expect(await outbox.flush()).toEqual(expected.answer);
    const left = (await createOutbox().list()).map(({ action, status, lastError }) =>
      lastError ? [action, status, lastError] : [action, status],
    );
    expect(left).toEqual(expected.left);
    expect(netStatus.isOnline()).toBe(endsOnline);
    expect(events.flatMap((event) => (event.type === 'refused' ? event.error : []))).toEqual(
      expected.refused ? [expected.refused] : [],
    );
    expect(events.at(-1)).toMatchObject({ type: 'change' });
  },
);

/** Expected result, or error message, then the status and error of the job that is left in the queue. */
test.each<[string, Fault | undefined, [object | string, string?, string?]]>([
  ['accepts', undefined, [{ queued: false }]],
  ['cannot be reached', { kind: 'drop' }, [{ queued: true }, 'pending']],
  ['has lost its office', { kind: 'text', status: 503 }, [{ queued: true }, 'pending']],
  ['refuses', { kind: 'refuse', error: 'Only 1502 g left' }, ['Only 1502 g left']],
  ['answers in riddles', { kind: 'text', status: 500 }, [{ queued: true }, 'pending', NO_ANSWER]],
])('runOrQueue when the back office %s', async (_, fault, [expected, status, lastError]) => {
  const outbox = createOutbox();
  if (fault) office.faults.add(fault);
  const outcome = await outbox.runOrQueue(job(second)).catch((error: Error) => error.message);
  if (typeof expected === 'string') expect(outcome).toBe(expected);
  else expect(outcome).toMatchObject(expected);
  const [waiting] = await outbox.list();
  expect([waiting?.status, waiting?.lastError]).toEqual([status, lastError]);
});

test('after a server error sending stops until the next flush, and the order is kept', async () => {
  const outbox = createOutbox();
  for (const action of [second, third]) await outbox.enqueue(job(action));
  office.faults.add({ kind: 'text', status: 521 });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  expect(office.requests).toEqual([second, 'kq_get_availability']);
  office.faults.clear();
  expect(await outbox.flush()).toEqual({ applied: 2, failed: 0 });
  expect(office.requests.slice(2)).toEqual([second, third]);
});

test('offline the job is queued with its own fields for that case, its reference and its user', async () => {
  const outbox = createOutbox();
  netStatus.markOffline();
  const params = { client_ref: 'not this', cart: 'at the rate of today' };
  await outbox.runOrQueue(job(second, { params }), {
    whenQueued: { params: { ...params, cart: 'as agreed' } },
  });
  expect(office.requests).toEqual([]);
  expect(await outbox.list()).toEqual([
    expect.objectContaining({ attempts: 0, status: 'pending', salesman_id: 3 }),
  ]);
  await outbox.flush();
  expect(office.shop.heartbeats[0]?.fields).toMatchObject({ client_ref: `job ${second}`, cart: 'as agreed' });
});

test('a request to a path has its method and body, and the idempotency key', async () => {
  const sent = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response('{"success":true,"note":1}'));
  const outbox = createOutbox();
  const rest = { id: 'rem-1', kind: 'rest', record: null, label: '', page: 'party' } as const;
  expect(await outbox.runOrQueue({ ...rest, route: '/crm/reminder/7/complete' })).toEqual({
    queued: false,
    data: { success: true, note: 1 },
  });
  await outbox.runOrQueue({ ...rest, route: '/products/7', method: 'PUT', body: { rate: 5 } });
  expect(sent.mock.calls.map(([url, init]) => [url, init?.method, init?.body])).toEqual([
    [`${office.url}/api/v1/crm/reminder/7/complete`, 'POST', '{"client_ref":"rem-1"}'],
    [`${office.url}/api/v1/products/7`, 'PUT', '{"rate":5,"client_ref":"rem-1"}'],
  ]);
});

test('a refused job is sent again after a retry, and removed when discarded', async () => {
  const outbox = createOutbox();
  await outbox.enqueue(job(first));
  await outbox.enqueue(job(second));
  office.faults.add({ kind: 'refuse', error: 'No', times: 2 });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 2 });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  await outbox.discard(`job ${first}`);
  const [one, same] = await Promise.all([outbox.retryFailed(), outbox.retryFailed()]);
  expect([one, same]).toEqual([{ applied: 1, failed: 0 }, one]);
  expect(office.requests).toEqual([first, second, second]);
});

test('a personal job waits for the user who created it, and nothing is sent while nobody is signed in', async () => {
  const outbox = createOutbox();
  const advance = job(first, { onlyForAsker: true });
  await outbox.enqueue(advance);
  await outbox.enqueue(job(second));
  await forgetToken();
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  await signIn(5);
  expect(await outbox.flush()).toEqual({ applied: 1, failed: 0 });
  expect(await outbox.list()).toMatchObject([{ id: advance.id, attempts: 0 }]);
  // Another user cannot send it, so it is not counted for them.
  expect(await outbox.counts()).toEqual({ pending: 0, failed: 0 });
  await signIn(3);
  expect(await outbox.counts()).toEqual({ pending: 1, failed: 0 });
  expect(await outbox.flush()).toEqual({ applied: 1, failed: 0 });
});

test('a job that the current user has no permission for waits for another user', async () => {
  const outbox = createOutbox();
  await outbox.enqueue(job(first));
  await outbox.enqueue(job(second));
  await signIn(5);
  office.faults.add({
    on: first,
    kind: 'refuse',
    error: 'Your login may not do this.',
    status: 403,
    times: 1,
  });
  expect(await outbox.flush()).toEqual({ applied: 1, failed: 0 });
  expect(await outbox.list()).toMatchObject([{ id: `job ${first}`, status: 'pending' }]);
  // It is not counted for this user either.
  expect(await outbox.counts()).toEqual({ pending: 0, failed: 0 });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  await signIn(3);
  expect(await outbox.flush()).toEqual({ applied: 1, failed: 0 });
});

test('jobs for the same record are sent in order, also after a restart', async () => {
  office.faults.add({ kind: 'text', status: 500, on: third });
  const before = createOutbox();
  for (const id of ['one', 'two']) await before.enqueue(job(third, { id, record: 'order 7200' }));
  await before.enqueue(job(second, { id: 'other', record: 'batch 801' }));
  const outbox = createOutbox();
  expect(await outbox.flush()).toEqual({ applied: 1, failed: 0 });
  expect(office.requests.filter((one) => one === third || one === second)).toEqual([third, second]);
  expect(await outbox.runOrQueue(job(first, { record: 'order 7200' }))).toEqual({ queued: true });
});

test('a job that is queued after another user has signed in still belongs to the user who created it', async () => {
  const outbox = createOutbox();
  const lost = Promise.withResolvers<Response>();
  const sent = jest.spyOn(globalThis, 'fetch').mockReturnValue(lost.promise);
  const asked = outbox.runOrQueue(job(first));
  await until(() => sent.mock.calls.length);
  await signIn(5);
  lost.reject(connectionLostError());
  expect(await asked).toEqual({ queued: true });
  expect(await outbox.list()).toMatchObject([{ salesman_id: 3 }]);
});

test('changes without a function that builds their request body stay in the queue', async () => {
  const outbox = createOutbox();
  const edit = {
    id: 'one',
    kind: 'rest',
    record: null,
    label: '',
    page: 'party',
    changes: { name: 'A' },
  } as const;
  expect(await outbox.runOrQueue({ ...edit, route: '/parties/7' })).toEqual({ queued: true });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  expect(await outbox.list()).toMatchObject([{ lastError: 'No body builder is registered for /parties/7.' }]);
  expect(office.requests).toEqual([]);
});

test('a change is sent as soon as the function that builds its request body is registered', async () => {
  const edit = { id: 'one', kind: 'rest', route: '/parties/9', changes: {}, record: null } as const;
  await appOutbox.enqueue({ ...edit, label: '', page: 'party' });
  await appOutbox.flush();
  expect(office.requests).toEqual([]);
  registerBodyBuilder('/parties/9', async () => ({}));
  await until(() => office.requests.includes('/api/v1/parties/9'));
});

test('nothing is sent with an expired token, as the back office may refuse it like any other request', async () => {
  const outbox = createOutbox();
  await outbox.enqueue(job(first, { dropOnRefusal: true }));
  await keepToken(office.tokenFor(3, -1));
  office.faults.add({ kind: 'refuse', error: 'Unauthorized' });
  expect(await outbox.flush()).toEqual({ applied: 0, failed: 0 });
  expect(await outbox.list()).toMatchObject([{ status: 'pending' }]);
  // Without a connection the user could not sign in again.
  expect(await getToken()).toBeTruthy();
});

test('a change waits if its user signs out while the latest version of the record is being read', async () => {
  const outbox = createOutbox();
  registerBodyBuilder('/parties/8', () => jsonRequest('/orders/riders'));
  const edit = { id: 'one', kind: 'rest', route: '/parties/8', changes: {}, record: null } as const;
  await outbox.enqueue({ ...edit, label: '', page: 'party' });
  const answer = office.faults.hold('/orders/riders');
  const replay = outbox.flush();
  await until(() => office.faults.held);
  await logout();
  answer();
  expect(await replay).toEqual({ applied: 0, failed: 0 });
  expect(await outbox.list()).toMatchObject([{ status: 'pending' }]);
});

test('a job whose user no longer waits is not sent a second time while it is being stored', async () => {
  const outbox = createOutbox();
  const written = Promise.withResolvers<void>();
  const write = jest.spyOn(keyValue, 'set').mockReturnValueOnce(written.promise);
  const answer = office.faults.hold(second, 1);
  const asked = outbox.runOrQueue(job(second), { userLeft: Promise.resolve() });
  await until(() => write.mock.calls.length > 0 && office.faults.held > 0);
  const replay = outbox.flush();
  await waitForAnswers();
  expect(office.requests).toEqual([second]);
  written.resolve();
  expect(await asked).toEqual({ queued: true });
  answer();
  await replay;
  await until(async () => !(await outbox.list()).length);
});

test('messages and photos of one chat are sent once and in order', async () => {
  const outbox = createOutbox();
  const record = 'chat 9822';
  const answer = office.faults.hold(second, 1);
  await outbox.enqueue(job(second, { record }));
  const replay = outbox.flush();
  await until(() => office.faults.held);
  await outbox.enqueue(
    job(third, { record, file: { uri: 'data:image/png;base64,AA==', name: 'box.png', type: 'image/png' } }),
  );
  await outbox.enqueue(job(first, { record }));
  void outbox.flush();
  await waitForAnswers();
  expect(office.requests).toEqual([second]);
  // The message after a photo is sent even if the photo is refused.
  office.faults.add({ on: third, kind: 'refuse', error: 'Too large' });
  answer();
  await replay;
  await until(() => office.requests.length > 2);
  expect(office.requests).toEqual([second, third, first]);
  await until(async () => !(await outbox.list()).some(({ status }) => status === 'pending'));
});

test('a job that waits for an earlier one that hangs is stored until it is booked', async () => {
  const outbox = createOutbox();
  const answer = office.faults.hold(first, 1);
  const record = 'batch 7';
  const asked = [first, second].map((action) => outbox.runOrQueue(job(action, { record })));
  await until(() => office.faults.held);
  const killed = async (): Promise<string[]> => (await createOutbox().list()).map(({ id }) => id);
  await until(async () => (await killed()).length > 0);
  expect(await killed()).toEqual([`job ${second}`]);
  // It does not count as waiting, as its user still sees it being saved.
  expect(await outbox.counts()).toEqual({ pending: 0, failed: 0 });
  answer();
  expect(await Promise.all(asked)).toMatchObject([{ queued: false }, { queued: false }]);
  await until(async () => !(await killed()).length);
});

test.each<[string, (outbox: Outbox) => Promise<unknown>]>([
  ['that waited', async (outbox) => [await outbox.enqueue(job(first)), await outbox.flush()]],
  ['that nobody waited for', (outbox) => outbox.runOrQueue(job(first), { userLeft: Promise.resolve() })],
])('a booked job %s leaves the list only after the registered handlers have run', async (_, book) => {
  const outbox = createOutbox();
  const waiting: number[] = [];
  registerBookedHandler(async () => waiting.push((await createOutbox().list()).length));
  await book(outbox);
  await until(async () => !(await outbox.list()).length);
  expect(waiting).toEqual([1]);
});

test('a job that is added again after a restart is in the list once', async () => {
  await createOutbox().enqueue(job(first));
  const restarted = createOutbox();
  await restarted.enqueue(job(first));
  await restarted.enqueue(job(first));
  expect(await restarted.counts()).toEqual({ pending: 1, failed: 0 });
});
