import { useState } from 'react';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';

/**
 * For sheets that send something: the sheet stays open with everything entered until sending has worked. The promise
 * given to `closeWhenDone` resolves to whether it has, and its caller shows any error.
 */
export function useCloseWhenDone(onDone: () => void) {
  const [busy, setBusy] = useState(false);
  const opening = useLatestOnlyGuard();

  async function closeWhenDone(work: Promise<boolean>): Promise<void> {
    const isOpen = opening.startRequest();
    setBusy(true);
    const isDone = await work.catch(() => false);
    if (!isOpen()) return;
    setBusy(false);
    if (isDone) onDone();
  }
  return { busy, closeWhenDone };
}
