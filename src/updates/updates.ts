import { useEffect, useEffectEvent } from 'react';
import { showQuestionAlert } from '../foundation/alerts/alertStore';
import { syncStatus } from '../foundation/offline/sync';
import { mayReload } from '../foundation/turns/reloadGuard';
import { rawErrorMessage } from '../foundation/requests/failures';
import { clockLabel, dayLabel } from '../foundation/texts/time';
import { appState } from '../platform/appState';
import { buildConfig } from '../platform/device';
import { useKeyboard } from '../platform/keyboard';
import { links } from '../platform/links';
import { systemToast } from '../platform/systemToast';
import { updates } from '../platform/updates';
import {
  APK_URL,
  getInstalledNativeVersionCode,
  leadingInteger,
  MIN_BUILD,
  readVersionManifest,
  VERSION_URLS,
} from './nativeVersion';

const appVersion = (): string => buildConfig.version || '1.3.7';

const shortUpdateId = (): string | null => updates.running()?.id.replaceAll('-', '').slice(0, 8) ?? null;

/** Name of the running script: "ota 1a2b3c4d · 17 Dec 03:42 pm" for an update, "native" for the package's own. */
export function otaLabel(): string {
  const running = updates.running();
  if (!running) return 'native';
  const { createdAt } = running;
  return `ota ${shortUpdateId()}${createdAt ? ` · ${dayLabel(createdAt)} ${clockLabel(createdAt)}` : ''}`;
}

type OtaInfo = { version: string; otaId: string | null; fullLabel: string };

export function getOtaInfo(): OtaInfo {
  const otaId = shortUpdateId();
  const version = appVersion();
  return { version, otaId, fullLabel: `v${version} · ${otaId ? `ota ${otaId}` : 'native'}` };
}

/** Offers the newest package if the installed one is older, and returns whether it did. */
async function offerNewPackage(): Promise<boolean> {
  const manifest = await readVersionManifest(VERSION_URLS[0]);
  const newest = leadingInteger(manifest.versionCode ?? MIN_BUILD);
  const installed = getInstalledNativeVersionCode();
  if (newest <= installed && installed >= MIN_BUILD) return false;
  showQuestionAlert(
    'New App Version Available',
    `A new APK version (v${manifest.version || '1.3.3'} Build ${newest}) is available.\n\n` +
      `Installed: Build ${installed}\n\nWould you like to download and install it now?`,
    [
      { text: 'Later', style: 'cancel' },
      { text: 'Download & Install', onPress: () => void links.open(APK_URL).catch(() => {}) },
    ],
  );
  return true;
}

type UpdateCheck = { success: boolean; message: string };

/** The check that a user starts: first for a newer package, then for a newer script. */
export async function manualCheckForUpdate(): Promise<UpdateCheck> {
  const finish = (success: boolean, message: string, stay?: 'long'): UpdateCheck => {
    systemToast.show(message, stay);
    return { success, message };
  };

  systemToast.show('Checking for updates…');
  // Look for a newer script even if the package host cannot be reached.
  if (await offerNewPackage().catch(() => false)) {
    return { success: true, message: 'New APK update available.' };
  }
  try {
    if (!updates.isEnabled()) return finish(false, 'OTA updates not enabled in this APK.');
    if (!(await updates.isNewerAvailable())) {
      return finish(true, `App is up to date (v${appVersion()} · ${otaLabel()})`, 'long');
    }
    systemToast.show('Downloading latest update…');
    if (!(await updates.download())) return finish(true, 'App is already on latest version.');
    systemToast.show('Applying update and restarting…');
    await updates.restart();
    return { success: true, message: 'Update installed!' };
  } catch (error) {
    return finish(false, `Update check failed: ${rawErrorMessage(error, 'Network error')}`);
  }
}

/** Downloads a newer script, if there is one, and returns whether it did. */
export async function downloadIfAvailable(): Promise<boolean> {
  try {
    return updates.isEnabled() && (await updates.isNewerAvailable()) && (await updates.download());
  } catch {
    return false;
  }
}

/**
 * Looks for a newer script at the start and each time that the app returns to the foreground. Restarts with it
 * when `canReload` allows it and nobody would lose what they are typing.
 */
export function useAutoUpdate(canReload: () => boolean): void {
  const keyboard = useKeyboard();
  const mayRestart = useEffectEvent(
    () => mayReload() && !keyboard.visible && !syncStatus.isRunning() && canReload(),
  );

  useEffect(() => {
    if (!updates.isEnabled()) return undefined;
    let downloaded = false;
    const run = async () => {
      if (!downloaded && (await downloadIfAvailable())) downloaded = true;
      if (downloaded && mayRestart()) await updates.restart().catch(() => {});
    };
    void run();
    return appState.subscribe((inFront) => {
      if (inFront) void run();
    });
  }, []);
}
