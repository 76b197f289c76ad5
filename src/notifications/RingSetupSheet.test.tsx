import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { putInFront } from '../platform/appState.web';
import type { PhoneAllows } from '../platform/nativeModules';
import { nativeModules } from '../platform/nativeModules.web';
import { keyValue } from '../platform/keyValue.web';
import { RingSetupSheet } from './RingSetupSheet';

const TITLE = 'Order Ring Setup';
const isShown = (): boolean => screen.queryByText(TITLE) !== null;
const later = () => fireEvent.press(screen.getByRole('button', { name: 'Baad Mein' }));
const openSilencedSettings = jest.fn();

let allowed: Partial<PhoneAllows>;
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

/** From the phone's settings. */
const comeBack = () => act(async () => [false, true].forEach(putInFront));

test('whoever takes orders is led to what the phone does not allow yet, and to nothing that has no use', async () => {
  await render(<RingSetupSheet enabled />);
  expect(screen.getAllByText('On')).toHaveLength(1);
  expect(screen.queryByText('Display Over Other Apps')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Chalu Karein: Do Not Disturb' }));
  expect(openSilencedSettings).toHaveBeenCalled();
  allowed = { ...allowed, ringsWhenSilenced: true };
  await comeBack();
  expect(isShown()).toBe(false);
});

test('a package with a ringing card of its own needs more', async () => {
  jest.replaceProperty(nativeModules, 'orderRing', {});
  await render(<RingSetupSheet enabled />);
  expect(screen.getAllByText('Chalu Karein')).toHaveLength(3);
});

test('"later" lasts, and a ringing card is never covered', async () => {
  allowed = { ...allowed, areNotificationsEnabled: false };
  const { rerender } = await render(<RingSetupSheet enabled={false} />);
  expect(isShown()).toBe(false);
  await rerender(<RingSetupSheet enabled />);
  expect(isShown()).toBe(true);
  await later();
  await comeBack();
  expect(isShown()).toBe(false);
});

test('the next start asks again for what rings at all, and not whether a silent phone should', async () => {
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
