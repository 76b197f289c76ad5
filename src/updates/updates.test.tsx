import { act, renderHook } from '@testing-library/react-native';
import { currentAlert } from '../../tests/currentAlert';
import { syncStatus } from '../foundation/offline/sync';
import { holdReload } from '../foundation/turns/reloadGuard';
import { setInForeground } from '../platform/appState.web';
import { buildConfig } from '../platform/device';
import { installedPackage } from '../platform/installedPackage';
import { setKeyboard } from '../platform/keyboard.web';
import { systemToast } from '../platform/systemToast';
import { updates } from '../platform/updates';
import { getOtaInfo, manualCheckForUpdate, otaLabel, useAutoUpdate } from './updates';

afterEach(() => jest.restoreAllMocks());

/** Simulates an update service that has a newer script. */
function mockService({ isNew = true } = {}) {
  jest.spyOn(updates, 'isEnabled').mockReturnValue(true);
  return {
    check: jest.spyOn(updates, 'isNewerAvailable').mockResolvedValue(true),
    download: jest.spyOn(updates, 'download').mockResolvedValue(isNew),
    restart: jest.spyOn(updates, 'restart').mockResolvedValue(),
  };
}

const returnToFront = () =>
  act(async () => {
    setInForeground(false);
    setInForeground(true);
  });

test('a downloaded script is not started while a bill is open, somebody is typing or the app is syncing', async () => {
  const { check, restart } = mockService();
  let items = 2;
  await renderHook(() => useAutoUpdate(() => items === 0));
  await returnToFront();
  expect(restart).not.toHaveBeenCalled();
  items = 0;
  const release = holdReload();
  await returnToFront();
  expect(restart).not.toHaveBeenCalled();
  release();
  await act(async () => setKeyboard({ visible: true, height: 300 }));
  await returnToFront();
  expect(restart).not.toHaveBeenCalled();
  await act(async () => setKeyboard({ visible: false, height: 0 }));
  const sending = jest.spyOn(syncStatus, 'isRunning').mockReturnValue(true);
  await returnToFront();
  expect(restart).not.toHaveBeenCalled();
  sending.mockReturnValue(false);
  await returnToFront();
  expect(restart).toHaveBeenCalledTimes(1);
  // The script was downloaded only once, at the start.
  expect(check).toHaveBeenCalledTimes(1);
});

test('a download that is not new or fails its signature check is never applied', async () => {
  const { download, restart } = mockService({ isNew: false });
  await renderHook(() => useAutoUpdate(() => true));
  download.mockRejectedValueOnce(new Error('bad signature'));
  await returnToFront();
  expect(download).toHaveBeenCalledTimes(2);
  expect(restart).not.toHaveBeenCalled();
});

test('the manual check tells its result', async () => {
  const toast = jest.spyOn(systemToast, 'show');
  office.faults.add({ on: '/apk/kvr/version.json', kind: 'text' });
  expect(await manualCheckForUpdate()).toEqual({
    success: false,
    message: 'OTA updates not enabled in this APK.',
  });

  const { check, download, restart } = mockService();
  expect(await manualCheckForUpdate()).toEqual({ success: true, message: 'Update installed!' });
  expect(restart).toHaveBeenCalledTimes(1);
  download.mockResolvedValue(false);
  expect((await manualCheckForUpdate()).message).toBe('App is already on latest version.');
  check.mockResolvedValue(false);
  expect(await manualCheckForUpdate()).toEqual({
    success: true,
    message: 'App is up to date (v1.3.7 · native)',
  });
  check.mockRejectedValue(new Error('no route'));
  expect(await manualCheckForUpdate()).toEqual({ success: false, message: 'Update check failed: no route' });
  expect(toast).toHaveBeenLastCalledWith('Update check failed: no route', undefined);
});

test('the manual check offers a newer package before a newer script', async () => {
  const { check } = mockService();
  office.shop.manifest = { version: '9.0.0', versionCode: 99 };
  expect((await manualCheckForUpdate()).message).toBe('New APK update available.');
  expect(currentAlert()).toMatchObject({
    title: 'New App Version Available',
    message: `A new APK version (v9.0.0 Build 99) is available.\n\nInstalled: Build ${buildConfig.android!.versionCode}\n\nWould you like to download and install it now?`,
    buttons: [{ text: 'Later' }, { text: 'Download & Install' }],
  });
  expect(check).not.toHaveBeenCalled();

  jest.spyOn(installedPackage, 'buildNumber').mockReturnValue('18');
  office.shop.manifest = { version: '1.0.0', versionCode: 3 };
  await manualCheckForUpdate();
  expect(currentAlert().message).toContain('v1.0.0 Build 3');
});

test('the labels name the running script', () => {
  expect([otaLabel(), getOtaInfo()]).toEqual([
    'native',
    { version: '1.3.7', otaId: null, fullLabel: 'v1.3.7 · native' },
  ]);
  jest
    .spyOn(updates, 'running')
    .mockReturnValue({ id: '1a2b3c4d-5e6f-7081', createdAt: new Date('2024-12-17T15:42+05:30') });
  expect(otaLabel()).toBe('ota 1a2b3c4d · 17 Dec 03:42 pm');
  expect(getOtaInfo().fullLabel).toBe('v1.3.7 · ota 1a2b3c4d');
});
