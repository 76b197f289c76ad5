import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { setInForeground } from '../platform/appState.web';
import type { PhonePermissions } from '../platform/nativeModules';
import { nativeModules } from '../platform/nativeModules.web';
import { keyValue } from '../platform/keyValue.web';
import { RingSetupSheet } from './RingSetupSheet';

const TITLE = 'Order Ring Setup';
const isShown = (): boolean => screen.queryByText(TITLE) !== null;
const later = () => fireEvent.press(screen.getByRole('button', { name: 'Baad Mein' }));
const openSilencedSettings = jest.fn();

let allowed: Partial<PhonePermissions>;
beforeEach(async () => {
  await keyValue.remove('kvr_ring_setup_chosen');
  allowed = {
    areNotificationsEnabled: true,
    ringsWhenSilenced: false,
    hasFullScreen: false,
    hasOverlay: false,
  };
  jest.replaceProperty(nativeModules, 'permissions', {
    checkPermissions: async () => allowed,
    openSilencedSettings,
  });
});
afterEach(() => jest.restoreAllMocks());

/** Returns to the app from the phone's settings. */
const comeBack = () => act(async () => [false, true].forEach(setInForeground));

test('the sheet leads to the settings that the phone still needs to ring for orders, and lists no others', async () => {
  await render(<RingSetupSheet enabled />);
  expect(screen.getAllByText('On')).toHaveLength(1);
  expect(screen.queryByText('Display Over Other Apps')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Chalu Karein: Do Not Disturb' }));
  expect(openSilencedSettings).toHaveBeenCalled();
  allowed = { ...allowed, ringsWhenSilenced: true };
  await comeBack();
  expect(isShown()).toBe(false);
});

test('a package with a native ringing card needs more permissions', async () => {
  jest.replaceProperty(nativeModules, 'orderRing', {});
  await render(<RingSetupSheet enabled />);
  expect(screen.getAllByText('Chalu Karein')).toHaveLength(3);
});

test('the sheet does not return after "Baad Mein", and never covers a ringing card', async () => {
  allowed = { ...allowed, areNotificationsEnabled: false };
  const { rerender } = await render(<RingSetupSheet enabled={false} />);
  expect(isShown()).toBe(false);
  await rerender(<RingSetupSheet enabled />);
  expect(isShown()).toBe(true);
  await later();
  await comeBack();
  expect(isShown()).toBe(false);
});

test('the next start asks again for notifications, and not for the optional "Do Not Disturb"', async () => {
  const start = () => render(<RingSetupSheet enabled />);
  const first = await start();
  await later();
  await first.unmount();
  const second = await start();
  expect(isShown()).toBe(false);
  await second.unmount();
  allowed = { ...allowed, areNotificationsEnabled: false };
  await start();
  expect(isShown()).toBe(true);
});
