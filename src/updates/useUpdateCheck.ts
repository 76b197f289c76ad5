import { useOneAtATime } from '../foundation/turns/useOneAtATime';
import { haptics } from '../platform/haptics';
import { manualCheckForUpdate } from './updates';

/** One check at a time, whichever of the app's controls started it. */
export function useUpdateCheck() {
  const { running, start } = useOneAtATime('update check');
  const check = async (): Promise<void> => {
    haptics.medium();
    // The check itself tells the person how it ended.
    await manualCheckForUpdate().catch(() => {});
  };
  return { checking: running, check: () => void start(check) };
}
