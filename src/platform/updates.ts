import Constants from 'expo-constants';
import * as Updates from 'expo-updates';

export type RunningUpdate = { id: string; createdAt: Date | null };

/**
 * Replaces the script layer over the air. The service checks each download against the certificate
 * of the installed package before it calls it new.
 */
export const updates = {
  isEnabled: (): boolean => Updates.isEnabled,

  /** None while the package's own script runs. */
  running: (): RunningUpdate | null =>
    Updates.updateId && !Updates.isEmbeddedLaunch
      ? { id: Updates.updateId, createdAt: Updates.createdAt }
      : null,

  /** The native version. A build without updates reports none, so its own configuration is asked. */
  runtimeVersion: (): string => {
    const configured = Constants.expoConfig?.runtimeVersion;
    return Updates.runtimeVersion || (typeof configured === 'string' ? configured : '');
  },

  isNewerAvailable: async (): Promise<boolean> => (await Updates.checkForUpdateAsync()).isAvailable,

  /** Whether the download is new, and sound. */
  download: async (): Promise<boolean> => (await Updates.fetchUpdateAsync()).isNew,

  /** Whether this script took another one's place while the app went on running. */
  hasRestarted: (): boolean => Updates.latestContext.restartCount > 0,

  restart: (): Promise<void> => Updates.reloadAsync(),
};
