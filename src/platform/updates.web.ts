import type { RunningUpdate } from './updates';

/** A browser gets each new version with the page. Tests replace these functions. */
export const updates = {
  isEnabled: (): boolean => false,
  running: (): RunningUpdate | null => null,
  runtimeVersion: (): string => '1.5.0',
  isNewerAvailable: async (): Promise<boolean> => false,
  download: async (): Promise<boolean> => false,
  restart: async (): Promise<void> => {},
};
