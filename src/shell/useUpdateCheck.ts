import { create } from 'zustand';
import { haptics } from '../platform/haptics';
import { manualCheckForUpdate } from './updates';

/** One check at a time, whichever of the app's controls started it. */
const useRunning = create<boolean>(() => false);

async function check(): Promise<void> {
  if (useRunning.getState()) return;
  haptics.medium();
  useRunning.setState(true, true);
  // The check itself tells the person how it ended.
  await manualCheckForUpdate().catch(() => {});
  useRunning.setState(false, true);
}

export function useUpdateCheck() {
  return { checking: useRunning(), check: () => void check() };
}
