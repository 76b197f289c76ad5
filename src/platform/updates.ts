import Constants from 'expo-constants';
import {
  checkForUpdateAsync,
  createdAt,
  fetchUpdateAsync,
  isEmbeddedLaunch,
  isEnabled,
  reloadAsync,
  runtimeVersion,
  updateId,
} from 'expo-updates';
import { bluetooth } from './bluetooth';
import { hasLibrary } from './nativeLibrary';

export type RunningUpdate = { id: string; createdAt: Date | null };

/**
 * Replaces the script layer over the air. The service checks each download against the certificate
 * of the installed package before it calls it new.
 */
export const updates = {
  isEnabled: (): boolean => hasLibrary('ExpoUpdates') && isEnabled,

  /** None while the package's own script runs. */
  running: (): RunningUpdate | null =>
    updates.isEnabled() && updateId && !isEmbeddedLaunch ? { id: updateId, createdAt } : null,

  /** The native version. A build without updates reports none, so its own configuration is asked. */
  runtimeVersion: (): string => {
    const configured = Constants.expoConfig?.runtimeVersion;
    const reported = hasLibrary('ExpoUpdates') && runtimeVersion;
    return reported || (typeof configured === 'string' ? configured : '');
  },

  isNewerAvailable: async (): Promise<boolean> => (await checkForUpdateAsync()).isAvailable,

  /** Whether the download is new, and sound. */
  download: async (): Promise<boolean> => (await fetchUpdateAsync()).isNew,

  async restart(): Promise<void> {
    // The phone would keep the label printer for a script that has gone, and nobody else could print.
    await bluetooth.close().catch(() => {});
    await reloadAsync();
  },
};
