import { useEffect, useState } from 'react';
import { ADMIN_HOST, API_BASE_URL, PACKAGE_HOST } from '../foundation/config';
import { readResponseText, requestWithoutNetStatus } from '../foundation/requests/transport';
import { buildConfig } from '../platform/device';
import { installedPackage } from '../platform/installedPackage';
import { nativeModules } from '../platform/nativeModules';
import { updates } from '../platform/updates';
import { primitiveText } from '../foundation/texts/text';

/** The oldest native version that may run, unless a published manifest names another one. */
export const MIN_NATIVE_VERSION = '1.3.7';
export const MIN_BUILD = 19;

export type MinNativeVersion = { version: string; versionCode: string };

const DEFAULT_MINIMUM: MinNativeVersion = { version: MIN_NATIVE_VERSION, versionCode: String(MIN_BUILD) };

/** Addresses of the version manifest, in the order in which they are tried. */
export const VERSION_URLS = [
  `${PACKAGE_HOST}/apk/kvr/version.json`,
  `${API_BASE_URL}/app-version`,
  `${ADMIN_HOST}/updates/kvr/version.json`,
] as const;

export const APK_URL = `${PACKAGE_HOST}/apk/kvr/kvr.apk`;

/** The whole number that a value starts with, 0 when it starts with none. */
export const leadingInteger = (value: unknown): number => parseInt(primitiveText(value), 10) || 0;

type VersionManifest = {
  version?: string;
  min_native_version?: string;
  versionCode?: string | number;
  min_native_code?: string | number;
};

const MANIFEST_TIMEOUT_MS = 8000;

/**
 * Reads a published manifest, never from the cache. Does not change the app's online status, because the back
 * office may be reachable even if the package host is not.
 */
export const readVersionManifest = (url: string): Promise<VersionManifest> =>
  requestWithoutNetStatus(
    url,
    { cache: 'no-store', headers: { 'Cache-Control': 'no-cache' } },
    async (response) => {
      const manifest = JSON.parse(await readResponseText(response)) as VersionManifest;
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      return manifest;
    },
    MANIFEST_TIMEOUT_MS,
  );

type Config = { android?: { versionCode?: unknown } } | null;

const BUILD_NUMBER_SOURCES: (() => unknown)[] = [
  () => installedPackage.buildNumber(),
  () => {
    const config = installedPackage.embeddedConfig();
    return ((typeof config === 'string' ? JSON.parse(config) : config) as Config)?.android?.versionCode;
  },
  () => buildConfig.android?.versionCode,
];

/** The installed package's build number. Packages before build 19 have no function `openBatterySettings`. */
export function getInstalledNativeVersionCode(): number {
  if (!nativeModules.permissions?.openBatterySettings) return MIN_BUILD - 1;
  for (const source of BUILD_NUMBER_SOURCES) {
    try {
      const build = leadingInteger(source());
      if (build > 0) return build;
    } catch {
      // Try the next source.
    }
  }
  return MIN_BUILD;
}

export const getInstalledNativeVersion = (): string => updates.runtimeVersion().trim() || '1.3.3';

/** Compares dotted versions number by number; a missing number counts as 0. */
export function isOlder(a: string, b: string): boolean {
  const [left, right] = [a.split('.').map(leadingInteger), b.split('.').map(leadingInteger)];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return false;
}

/** Whether the installed package must be replaced before the app may be used. */
export function needsNativeUpgrade(required: MinNativeVersion | string): boolean {
  const build = getInstalledNativeVersionCode();
  if (build < MIN_BUILD) return true;
  if (typeof required !== 'string' && leadingInteger(required.versionCode) > build) return true;
  const version = (typeof required === 'string' ? required : required.version).trim();
  return version !== '' && isOlder(getInstalledNativeVersion(), version);
}

/** The minimum that a manifest asks for. Missing values are replaced by the built-in ones. */
function minimumIn(manifest: Awaited<ReturnType<typeof readVersionManifest>>): MinNativeVersion | null {
  const version = manifest.version || manifest.min_native_version || DEFAULT_MINIMUM.version;
  const versionCode = manifest.versionCode || manifest.min_native_code || DEFAULT_MINIMUM.versionCode;
  const published = {
    version: primitiveText(version).trim(),
    versionCode: primitiveText(versionCode).trim(),
  };
  return published.version || published.versionCode ? published : null;
}

/** The published minimum, or the built-in one until a manifest has been read. */
export function useMinNativeVersion(): MinNativeVersion {
  const [minimum, setMinimum] = useState(DEFAULT_MINIMUM);

  useEffect(() => {
    let gone = false;
    const ask = async () => {
      for (const url of VERSION_URLS) {
        try {
          const manifest = await readVersionManifest(url);
          if (gone) return;
          const published = minimumIn(manifest);
          if (published) {
            setMinimum(published);
            return;
          }
        } catch {
          // Try the next address.
        }
      }
    };
    void ask();
    return () => {
      gone = true;
    };
  }, []);

  return minimum;
}
