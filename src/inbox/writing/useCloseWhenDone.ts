import { useState } from 'react';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';

/**
 * For sheets that send something: the sheet stays open with everything entered until sending has worked. Give
 * `closeWhenDone` a promise that resolves to true if it has worked. Errors are not shown here.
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
