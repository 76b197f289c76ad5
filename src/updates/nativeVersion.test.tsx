import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react-native';
import { buildConfig } from '../platform/device';
import { installedPackage } from '../platform/installedPackage';
import { links } from '../platform/links';
import { nativeModules } from '../platform/nativeModules';
import { updates } from '../platform/updates';
import {
  APK_URL,
  getInstalledNativeVersionCode,
  isOlder,
  needsNativeUpgrade,
  useMinNativeVersion,
} from './nativeVersion';
import { NativeUpgradeGate } from './NativeUpgradeGate';

afterEach(() => jest.restoreAllMocks());

const install = (build: string | null, version = '1.3.7') => {
  jest.spyOn(installedPackage, 'buildNumber').mockReturnValue(build);
  jest.spyOn(updates, 'runtimeVersion').mockReturnValue(version);
};

test.each([
  ['1.3', '1.3.0', false],
  ['1.3.7', '1.3.10', true],
  ['1.3.10', '1.3.7', false],
  ['1.3.7-beta', '1.3.7', false],
  ['x.9', '1.0', true],
  ['1.3.7', '1.3.7.1', true],
])('%s is older than %s: %s', (a, b, older) => {
  expect(isOlder(a, b)).toBe(older);
});

test.each([
  ['19', '1.3.7', { version: '1.3.7', versionCode: '19' }, false],
  ['18', '1.3.7', { version: '1.0.0', versionCode: '1' }, true],
  ['24', '1.3.7', { version: '1.3.7', versionCode: '25' }, true],
  ['25', '1.3.7', { version: '1.3.7', versionCode: '25' }, false],
  ['30', '1.3.7', { version: '1.4.0', versionCode: '25' }, true],
  ['30', '1.3.7', { version: '', versionCode: '' }, false],
  // An old package, whose update service reports no version.
  ['19', '', { version: '1.3.7', versionCode: '19' }, true],
  ['19', '', '1.3.3', false],
  ['19', '1.3.7', '1.3.8', true],
])('build %s, version "%s" against %p: upgrade %s', (build, version, required, needed) => {
  install(build, version);
  expect(needsNativeUpgrade(required)).toBe(needed);
});

test('the build number comes from the first source that knows it', () => {
  install(null);
  const embedded = jest.spyOn(installedPackage, 'embeddedConfig');
  embedded.mockReturnValue('{"android":{"versionCode":23}}');
  expect(getInstalledNativeVersionCode()).toBe(23);
  embedded.mockReturnValue('{cut off');
  expect(getInstalledNativeVersionCode()).toBe(buildConfig.android!.versionCode);
  jest.replaceProperty(nativeModules, 'permissions', {});
  expect(getInstalledNativeVersionCode()).toBe(18);
});

test('the minimum is the first that is published, and the built-in one when none is', async () => {
  office.shop.manifest = { version: '1.5.0', versionCode: 40 };
  office.faults.add({ on: '/apk/kvr/version.json', kind: 'status', status: 500 });
  office.faults.add({ on: '/api/v1/sales/app-version', kind: 'text' });
  const { result } = await renderHook(useMinNativeVersion);
  expect(result.current).toEqual({ version: '1.3.7', versionCode: '19' });
  await waitFor(() => expect(result.current).toEqual({ version: '1.5.0', versionCode: '40' }));
  expect(office.requests).toEqual([
    '/apk/kvr/version.json',
    '/api/v1/sales/app-version',
    '/updates/kvr/version.json',
  ]);
});

test('a package host that never answers does not keep the app from asking the other hosts', async () => {
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick'] });
  office.shop.manifest = { version: '1.5.0', versionCode: 40 };
  office.faults.hold('/apk/kvr/version.json');
  const { result } = await renderHook(useMinNativeVersion);
  await act(() => jest.advanceTimersByTimeAsync(10_000));
  jest.useRealTimers();
  await waitFor(() => expect(result.current.version).toBe('1.5.0'));
});

test('the page shows both versions, opens the download and stays until "Remind Me Later" is pressed', async () => {
  install('19');
  const open = jest.spyOn(links, 'open').mockRejectedValue(new Error('no browser'));
  const later = jest.fn();
  await render(<NativeUpgradeGate server={{ version: '1.4.0', versionCode: '' }} onDismiss={later} />);
  expect(screen.getByText('v1.3.7 (19)')).toBeVisible();
  expect(screen.getByText('v1.4.0')).toBeVisible();
  await fireEvent.press(screen.getByRole('button', { name: /Download & Install New App/ }));
  expect(open).toHaveBeenCalledWith(APK_URL);
  await fireEvent(screen.container.queryAll(({ type }) => type === 'Modal')[0]!, 'requestClose');
  expect(later).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: /Download & Install New App/ })).toBeEnabled();
  await fireEvent.press(screen.getByRole('button', { name: 'Remind Me Later' }));
  expect(later).toHaveBeenCalled();
});
