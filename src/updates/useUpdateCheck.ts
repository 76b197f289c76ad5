import { useNamedLock } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import { manualCheckForUpdate } from './updates';

/** Starts the manual check for updates. Several buttons do so, but only one check runs at a time. */
export function useUpdateCheck() {
  const { running, start } = useNamedLock('update check');
  const check = async (): Promise<void> => {
    haptics.medium();
    // The check itself shows its result to the user.
    await manualCheckForUpdate().catch(() => {});
  };
  return { checking: running, check: () => void start(check) };
}
