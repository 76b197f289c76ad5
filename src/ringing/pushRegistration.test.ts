import { restartApp } from '../../tests/restartApp';
import { until } from '../../tests/until';
import { nativeModules } from '../platform/nativeModules.web';
import type * as Pushes from '../platform/pushes';
import { pushes } from '../platform/pushes';
import { logout } from '../foundation/session/session';
import { keepToken } from '../foundation/session/token';
import { startSignedInServices } from '../foundation/session/runWhileSignedIn';
import type * as Registration from './pushRegistration';
import { registerForPushNotificationsAsync } from './pushRegistration';

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await keepToken(office.tokenFor(3));
});
afterEach(() => jest.restoreAllMocks());

const phones = () => [...office.shop.pushes.phones];

test('the phone asks for its permission once, and without it nothing is registered', async () => {
  // Restart the app, because it asks only once after each start, and another test may have made it ask already.
  const { registerForPushNotificationsAsync, pushes } = restartApp(() => ({
    ...(require('./pushRegistration') as typeof Registration),
    ...(require('../platform/pushes') as typeof Pushes),
  }));
  const areAllowed = jest.spyOn(pushes, 'areAllowed').mockResolvedValue(false);
  const setChannel = jest.spyOn(pushes, 'setChannel');
  expect(await registerForPushNotificationsAsync()).toBeNull();
  expect(await registerForPushNotificationsAsync()).toBeNull();
  expect(areAllowed.mock.calls).toEqual([[true], [false]]);
  expect(setChannel).not.toHaveBeenCalled();
  expect(phones()).toEqual([]);
});

test('the back office gets the phone’s push token and learns what the phone allows', async () => {
  const setChannel = jest.spyOn(pushes, 'setChannel');
  // An older package cannot report what the phone allows.
  jest.replaceProperty(nativeModules, 'permissions', null);
  const token = await registerForPushNotificationsAsync();
  expect(phones()).toEqual([
    [
      token,
      {
        staffId: 3,
        fields: {
          action: 'kq_save_fcm_token',
          fcm_token: token,
          app_version: expect.any(String),
          android_version: '36',
          notif_enabled: '1',
          has_native_chat_notify: '0',
          has_ring_stop: '0',
        },
      },
    ],
  ]);
  expect(setChannel.mock.calls.map(([{ id }]) => id)).toEqual([
    'orders_loud_v12',
    'default',
    'chats_wa_v1',
    'chats_quiet_v2',
  ]);

  jest.replaceProperty(nativeModules, 'orderRing', {});
  jest.replaceProperty(nativeModules, 'permissions', {
    checkPermissions: async () => ({ areNotificationsEnabled: false, hasOverlay: true }),
  });
  await registerForPushNotificationsAsync();
  expect(phones()[0]?.[1].fields).toMatchObject({
    notif_enabled: '0',
    has_ring_stop: '1',
    has_full_screen: '0',
    has_overlay: '1',
    battery_ignored: '0',
  });
  expect(setChannel.mock.calls.map(([{ id }]) => id)).toContain('orders_chime_v1');
});

test('a phone whose app is always in the foreground tries again until it is registered', async () => {
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  office.faults.add({ on: 'kq_save_fcm_token', kind: 'status', status: 500, times: 1 });
  const stopServices = startSignedInServices();
  await until(() => jest.mocked(console.warn).mock.calls.length);
  expect(phones()).toEqual([]);
  jest.advanceTimersByTime(120_000);
  await until(() => phones().length);
  stopServices();
  jest.useRealTimers();
});

test('the app works without a push service, and gives up its push token at the sign-out', async () => {
  const lost = jest.spyOn(pushes, 'token').mockRejectedValueOnce(new Error('no google-services.json'));
  expect(await registerForPushNotificationsAsync()).toBeNull();
  lost.mockRestore();
  const token = await registerForPushNotificationsAsync();
  await logout();
  await keepToken(office.tokenFor(4));
  expect(await registerForPushNotificationsAsync()).not.toBe(token);
});

test('the next person is registered only after the last one’s token was given up', async () => {
  const steps: string[] = [];
  let giveUp = (): void => {};
  jest.spyOn(pushes, 'forgetToken').mockImplementation(
    () =>
      new Promise((done) => {
        giveUp = () => done(void steps.push('given up'));
      }),
  );
  jest.spyOn(pushes, 'token').mockImplementation(async () => `token ${steps.push('asked for')}`);
  await logout();
  await keepToken(office.tokenFor(4));
  const registering = registerForPushNotificationsAsync();
  await new Promise((resolve) => setTimeout(resolve, 50));
  giveUp();
  expect(await registering).toBe('token 2');
  expect(steps).toEqual(['given up', 'asked for']);
});
