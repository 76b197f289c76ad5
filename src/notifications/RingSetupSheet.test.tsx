import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { putInFront } from '../platform/appState.web';
import type { PhoneAllows } from '../platform/nativeModules';
import { nativeModules } from '../platform/nativeModules.web';
import { RingSetupSheet } from './RingSetupSheet';

const TITLE = 'Order Ring Setup';
const isShown = (): boolean => screen.queryByText(TITLE) !== null;
const openOverlaySettings = jest.fn();

let allowed: Partial<PhoneAllows>;
beforeEach(() => {
  allowed = { areNotificationsEnabled: true, hasFullScreen: true };
  jest.replaceProperty(nativeModules, 'permissions', {
    checkPermissions: async () => allowed,
    openOverlaySettings,
  });
});
afterEach(() => jest.restoreAllMocks());

/** From the phone's settings. */
const comeBack = () => act(async () => [false, true].forEach(putInFront));

test('whoever takes orders is led to what the phone does not allow yet', async () => {
  await render(<RingSetupSheet enabled />);
  expect(isShown()).toBe(true);
  expect(screen.getAllByText('On')).toHaveLength(2);
  await fireEvent.press(screen.getByRole('button', { name: 'Chalu Karein: Display Over Other Apps' }));
  expect(openOverlaySettings).toHaveBeenCalled();
  allowed = { ...allowed, hasOverlay: true };
  await comeBack();
  expect(isShown()).toBe(false);
});

test('"later" lasts, and a ringing card is never covered', async () => {
  const { rerender } = await render(<RingSetupSheet enabled={false} />);
  expect(isShown()).toBe(false);
  await rerender(<RingSetupSheet enabled />);
  expect(isShown()).toBe(true);
  await fireEvent.press(screen.getByRole('button', { name: 'Baad Mein' }));
  await comeBack();
  expect(isShown()).toBe(false);
});
