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
import { hasNativeModule } from './nativeLibrary';

export type RunningUpdate = { id: string; createdAt: Date | null };

/**
 * Replaces the app's JavaScript over the air. The library checks each download with the certificate of the
 * installed package.
 */
export const updates = {
  isEnabled: (): boolean => hasNativeModule('ExpoUpdates') && isEnabled,

  /** The update that is running; null while the package's own JavaScript runs. */
  running: (): RunningUpdate | null =>
    updates.isEnabled() && updateId && !isEmbeddedLaunch ? { id: updateId, createdAt } : null,

  /** The native version. A build without over-the-air updates only has it in its configuration. */
  runtimeVersion: (): string => {
    const configured = Constants.expoConfig?.runtimeVersion;
    const reported = hasNativeModule('ExpoUpdates') && runtimeVersion;
    return reported || (typeof configured === 'string' ? configured : '');
  },

  isNewerAvailable: async (): Promise<boolean> => (await checkForUpdateAsync()).isAvailable,

  /** Downloads the update. Returns whether it is a new one, and fails if it is not signed correctly. */
  download: async (): Promise<boolean> => (await fetchUpdateAsync()).isNew,

  async restart(): Promise<void> {
    // Otherwise the phone would stay connected to the label printer, and no other phone could print.
    await bluetooth.close().catch(() => {});
    await reloadAsync();
  },
};
