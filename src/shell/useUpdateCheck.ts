import { create } from 'zustand';
import { haptics } from '../platform/haptics';
import { manualCheckForUpdate } from './updates';

/** One check at a time, whichever of the app's controls started it. */
const isRunning = create<boolean>(() => false);

async function check(): Promise<void> {
  if (isRunning.getState()) return;
  haptics.medium();
  isRunning.setState(true, true);
  // The check itself tells the person how it ended.
  await manualCheckForUpdate().catch(() => {});
  isRunning.setState(false, true);
}

export function useUpdateCheck() {
  return { checking: isRunning(), check: () => void check() };
}
