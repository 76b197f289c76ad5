import { useState } from 'react';
import { useNewestWins } from '../../foundation/data/newestWins';

/**
 * For a sheet that sends something off: it stays open with all that was entered until that has worked. The
 * page does the work, says how it ended, and answers whether it went well.
 */
export function useSendOff(onDone: () => void) {
  const [busy, setBusy] = useState(false);
  const opening = useNewestWins();

  async function sendOff(work: Promise<boolean>): Promise<void> {
    const isOpen = opening.ask();
    setBusy(true);
    const went = await work.catch(() => false);
    if (!isOpen()) return;
    setBusy(false);
    if (went) onDone();
  }
  return { busy, sendOff };
}
