import type { Fault } from '../../../backoffice/faults.ts';
import { until } from '../../../tests/until';
import { phoneSignIn } from '../../platform/phoneSignIn';
import type * as Storage from '../../platform/secureStore';
import { secureStore } from '../../platform/secureStore';
import { showSuccessAlert, subscribeAlert } from '../alerts/alertStore';
import { getCached, setCached } from '../offline/cache';
import { isUnauthorizedError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { jsonRequest, salesPost, uploadFile } from '../requests/transport';
import { write } from '../requests/write';
import {
  beforeSignOut,
  confirmNativeFirebaseOtp,
  fetchMyPermissions,
  getUser,
  isLoggedIn,
  loginWithPin,
  logout,
  onSessionExpired,
  onSignedOut,
  sendSmsOtp,
  sendWhatsAppOtp,
  setStaffPin,
  type SignInReply,
  verifyOtp,
} from './session';
import type * as Session from './session';
import type * as Token from './token';
import { authHeaders, getToken, keepToken } from './token';

const OWNER = '9820010001';
const SALESMAN = '9820010003';
const PIN = '2468';
const SIGN_IN_AGAIN = { kind: 'refuse', error: 'Please sign in again.', status: 401 } as const;
const PHOTO = { uri: 'data:,photo', name: 'photo.jpg', type: 'image/jpeg' };
const LOST = { success: false, error: 'Network error. Check your connection.' };

const stored = async () => [await secureStore.get('kvr_auth_token'), await secureStore.get('kvr_auth_user')];

afterEach(async () => {
  jest.restoreAllMocks();
  await logout();
});

const SIGN_INS: Record<string, () => Promise<SignInReply>> = {
  'a code sent over WhatsApp': async () => {
    await sendWhatsAppOtp('+91 98200-10003');
    return verifyOtp('+91 98200-10003', ' 123456 ');
  },
  'a code that the back office sent by SMS': async () => {
    expect((await sendSmsOtp(SALESMAN)).data?.confirmation).toBeUndefined();
    return verifyOtp(SALESMAN, '123456');
  },
  'a code that the sign-in service sent': async () => {
    const send = jest
      .spyOn(phoneSignIn, 'sendCode')
      .mockResolvedValue({ confirm: async (code) => (code === '654321' ? 'id-token' : undefined) });
    const sent = await sendSmsOtp('098200 10003');
    expect(send).toHaveBeenCalledWith('+919820010003');
    return confirmNativeFirebaseOtp(sent.data!.confirmation!, '654321', SALESMAN);
  },
  'the PIN': () => loginWithPin(SALESMAN, PIN),
};

test.each(Object.entries(SIGN_INS))('signs in with %s', async (_road, signIn) => {
  netStatus.markOffline();
  const reply = await signIn();
  expect(reply.success).toBe(true);
  expect(await getToken()).toBe(reply.data?.token);
  expect(await getUser()).toMatchObject({ salesman_id: 3, username: 'Suresh Patil', role: 'salesman' });
  expect((await stored())[1]).not.toContain('token');
  // Signing in does not change the online status.
  expect(netStatus.isOnline()).toBe(false);
});

test('the record is stored with all its fields, but without the token', async () => {
  const record = { salesman_id: 3, username: 'Suresh Patil', role: 'salesman', branch: { id: 2 } };
  const text = JSON.stringify({ success: true, data: { ...record, token: 'secret' } });
  office.faults.add({ kind: 'text', text, status: 200, times: 1 });
  await loginWithPin(SALESMAN, PIN);
  const [token, user] = await stored();
  expect(token).toBe('secret');
  expect(JSON.parse(user!)).toEqual({ ...record, permissions: {}, nav: { tabs: [], default_page: '' } });
});

test('a refusal or a lost connection stores nothing and returns the reason', async () => {
  await sendWhatsAppOtp(SALESMAN);
  expect(await verifyOtp(SALESMAN, '000000')).toEqual({
    success: false,
    error: 'Invalid OTP code. Please try again.',
  });
  office.faults.add({ kind: 'drop', times: 1 });
  expect(await loginWithPin(SALESMAN, PIN)).toEqual(LOST);
  office.faults.add({ kind: 'text', times: 1 });
  expect(await loginWithPin(SALESMAN, PIN)).toEqual(LOST);
  const refuses = (message?: string) => ({ confirm: () => Promise.reject(new Error(message)) });
  expect((await confirmNativeFirebaseOtp(refuses('Code expired'), '1', SALESMAN)).error).toBe('Code expired');
  expect((await confirmNativeFirebaseOtp(refuses(), '1', SALESMAN)).error).toBe('Invalid Firebase OTP code.');
  expect(await stored()).toEqual([null, null]);
});

test('a phone that cannot store the sign-in is not signed in', async () => {
  jest.spyOn(secureStore, 'set').mockRejectedValue(new Error('key lost'));
  await expect(loginWithPin(SALESMAN, PIN)).rejects.toThrow('key lost');
  expect(await isLoggedIn()).toBe(false);
});

test('a phone that lost its key counts as signed out', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await jest.isolateModulesAsync(async () => {
    const started = {
      ...jest.requireActual<typeof Storage>('../../platform/secureStore'),
      ...jest.requireActual<typeof Session>('./session'),
      ...jest.requireActual<typeof Token>('./token'),
    };
    jest.spyOn(started.secureStore, 'get').mockRejectedValue(new Error('key lost'));
    expect(await started.isLoggedIn()).toBe(false);
    expect(await started.getUser()).toBeNull();
    expect(await started.authHeaders()).toEqual({});
  });
});

const tokenWith = (payload: unknown): string =>
  `head.${Buffer.from(JSON.stringify(payload)).toString('base64url')}.signature`;
const NOW_S = 1_800_000_000;

test.each([
  ['no JSON Web Token', true, 'opaque'],
  ['no end', true, tokenWith({ name: 'सुरेश >>> ???' })],
  ['an end at 0', true, tokenWith({ exp: 0 })],
  ['an end in a second', true, tokenWith({ name: 'सुरेश >>> ???', exp: NOW_S + 1 })],
  ['an end at this second', false, tokenWith({ exp: NOW_S })],
])('a token with %s: signed in %s', async (_what, expected, token) => {
  jest.spyOn(Date, 'now').mockReturnValue(NOW_S * 1000);
  await keepToken(token);
  expect(await isLoggedIn()).toBe(expected);
});

test.each([
  ['ahead', 1],
  ['behind', -1],
])(
  'with a clock that is months %s users can sign in, and the back office ends the session',
  async (_way, sign) => {
    const now = Date.now() + sign * 100 * 86_400_000;
    jest.spyOn(Date, 'now').mockReturnValue(now);
    await loginWithPin(SALESMAN, PIN);
    expect(await isLoggedIn()).toBe(true);
    await fetchMyPermissions();
    expect(await isLoggedIn()).toBe(true);
    office.faults.add(SIGN_IN_AGAIN);
    await fetchMyPermissions();
    expect(await isLoggedIn()).toBe(false);
  },
);

test('an expired token ends the session once, and unsent work stays', async () => {
  await loginWithPin(SALESMAN, PIN);
  await setCached('orders/list', ['his']);
  await keepToken(office.tokenFor(3, -1));
  const heard: string[] = [];
  const remove = [
    beforeSignOut.add(() => heard.push('leaving')),
    onSignedOut.add(() => heard.push('gone')),
    onSessionExpired.add(() => heard.push('to return')),
  ];
  expect(await Promise.all([isLoggedIn(), isLoggedIn()])).toEqual([false, false]);
  expect(heard).toEqual(['to return']);
  expect(await stored()).toEqual([null, null]);
  expect(await authHeaders()).toEqual({});
  expect(await getCached('orders/list')).toBeNull();
  remove.forEach((stop) => stop());
});

test.each<[string, boolean, () => Promise<unknown>, Fault?]>([
  ['a form action', true, () => salesPost('kq_get_availability')],
  ['a JSON path', true, () => jsonRequest('/dashboard')],
  ['the question for the rights', true, fetchMyPermissions],
  ['a new PIN', true, () => setStaffPin(SALESMAN, '1111')],
  ['a missing right', false, () => salesPost('kq_get_availability'), { ...SIGN_IN_AGAIN, status: 403 }],
  ['no right to read', false, () => salesPost('kq_get_orders'), { ...SIGN_IN_AGAIN, on: 'kq_get_orders' }],
  ['no right to write', false, () => write('/crm'), { ...SIGN_IN_AGAIN, on: '/crm' }],
  ['no right to upload', false, () => uploadFile('/media/upload', PHOTO), { ...SIGN_IN_AGAIN, on: '/media' }],
  ['an upload', true, () => uploadFile('/media/upload', PHOTO)],
  [
    'a request before the connection is lost',
    false,
    () => {
      office.faults.add({ kind: 'drop' });
      return jsonRequest('/dashboard');
    },
    { ...SIGN_IN_AGAIN, on: '/dashboard' },
  ],
  ['a page of the gateway', false, () => jsonRequest('/dashboard'), { kind: 'text', status: 401 }],
])('%s is refused, and the sign-in ends: %s', async (_what, ends, ask, fault: Fault = SIGN_IN_AGAIN) => {
  await loginWithPin(SALESMAN, PIN);
  office.faults.add(fault);
  const answer: unknown = await ask().catch((error: unknown) => error);
  expect(isUnauthorizedError(answer)).toBe(ends && answer instanceof Error);
  await new Promise((resolve) => setImmediate(resolve));
  expect(await getToken()).toEqual(ends ? null : expect.any(String));
});

test('requests that are refused at the same time check the token once', async () => {
  await loginWithPin(SALESMAN, PIN);
  office.faults.add(SIGN_IN_AGAIN);
  await Promise.allSettled([salesPost('kq_get_orders'), jsonRequest('/dashboard'), write('/crm')]);
  expect(office.requests.filter((name) => name === 'kq_get_my_permissions')).toHaveLength(1);
});

test("a late 401 for the previous user's token does not end the current session", async () => {
  await loginWithPin(OWNER, PIN);
  const answer = office.faults.hold('kq_get_availability', 1);
  const late = salesPost('kq_get_availability');
  office.shop.staff = office.shop.staff.filter(({ mobile }) => mobile !== OWNER);
  await logout();
  await loginWithPin(SALESMAN, PIN);
  answer();
  await expect(late).rejects.toThrow('Please sign in again.');
  await new Promise((resolve) => setImmediate(resolve));
  expect(await isLoggedIn()).toBe(true);
});

test.each([
  ['the person', SALESMAN, []],
  ['somebody else', OWNER, ['emptied']],
])('after a session has expired, %s signs in while work is open', async (_who, mobile, expected) => {
  await loginWithPin(SALESMAN, PIN);
  await keepToken(office.tokenFor(3, -1));
  await isLoggedIn();
  const heard: string[] = [];
  const remove = beforeSignOut.add(() => heard.push('emptied'));
  await loginWithPin(mobile, PIN);
  expect(heard).toEqual(expected);
  remove();
});

test('fetched permissions are stored, and without an answer the stored ones are returned', async () => {
  await loginWithPin(SALESMAN, PIN);
  const person = office.shop.staff[2]!;
  Object.assign(person, { permissions: { page_pos: 1 }, tabs: ['pos', 7], defaultPage: 'pos', role: '' });
  expect(await fetchMyPermissions()).toEqual({ page_pos: 1 });
  const user = await getUser();
  expect(user).toMatchObject({ role: 'salesman', nav: { tabs: ['pos', '7'], default_page: 'pos' } });

  Object.assign(person, { permissions: { page_pos: 0 } });
  for (const kind of ['drop', 'text'] as const) {
    office.faults.add({ kind, times: 1 });
    expect(await fetchMyPermissions()).toEqual({ page_pos: 1 });
  }
  expect(await getUser()).toEqual(user);
});

test("the owner's late rights are not given to the salesman who signed in meanwhile", async () => {
  await loginWithPin(OWNER, PIN);
  office.shop.staff[0]!.permissions = { page_salary: 1 };
  const answer = office.faults.hold('kq_get_my_permissions');
  const late = fetchMyPermissions();
  await logout();
  await loginWithPin(SALESMAN, PIN);
  const his = (await getUser())?.permissions;
  answer();
  expect(await late).toEqual(his);
  expect(await getUser()).toMatchObject({ role: 'salesman', permissions: his });
});

test('a slow read of the previous user’s record does not select their cached files', async () => {
  await loginWithPin(OWNER, PIN);
  const record = await secureStore.get('kvr_auth_user');
  const reading = Promise.withResolvers<string | null>();
  jest.spyOn(secureStore, 'get').mockReturnValueOnce(reading.promise);
  const late = getUser();
  await logout();
  await loginWithPin(SALESMAN, PIN);
  await setCached('orders/list', ['his']);
  reading.resolve(record);
  expect(await late).toMatchObject({ salesman_id: 1 });
  expect(await getCached('orders/list')).toMatchObject({ data: ['his'] });
});

test('only the signed-in user can change the PIN', async () => {
  expect((await setStaffPin(SALESMAN, '1111')).success).toBe(false);
  await loginWithPin(SALESMAN, PIN);
  expect((await setStaffPin(OWNER, '1111')).success).toBe(false);
  expect((await setStaffPin(SALESMAN, ' 1111 ')).success).toBe(true);
  expect((await loginWithPin(SALESMAN, '1111')).success).toBe(true);
});

test('answers for a user who has left are not shown to the next one', async () => {
  const told = jest.fn();
  await loginWithPin(OWNER, PIN);
  const answers = ['/dashboard', 'kq_get_orders', 'kq_staff_heartbeat'].map((on) =>
    office.faults.hold(on, 1),
  );
  const asked = [jsonRequest('/dashboard'), salesPost('kq_get_orders')].map((answer) =>
    answer.then(told, () => 'dropped'),
  );
  const sent = salesPost('kq_staff_heartbeat').then(() => showSuccessAlert('Request Sent'));
  await until(() => office.faults.held >= 3);
  await logout();
  await loginWithPin(SALESMAN, PIN);
  answers.forEach((answer) => answer());
  expect(await Promise.all(asked)).toEqual(['dropped', 'dropped']);
  await sent;
  expect(told).not.toHaveBeenCalled();
  subscribeAlert(told)();
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ visible: false }));
});
