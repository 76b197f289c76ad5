import { useEffect, useState } from 'react';

const MAX_LOCK_MS = 20_000;

/**
 * Whether a sheet has to stay open because something is running in it. After a while it may be closed all the
 * same, because a request that hangs must not keep staff from the counter.
 */
export function useTimedLock(isRunning: boolean, maxMs = MAX_LOCK_MS): boolean {
  const [isTimeUp, setIsTimeUp] = useState(false);
  useEffect(() => {
    if (!isRunning) return undefined;
    const timer = setTimeout(() => setIsTimeUp(true), maxMs);
    return () => {
      clearTimeout(timer);
      setIsTimeUp(false);
    };
  }, [isRunning, maxMs]);
  return isRunning && !isTimeUp;
}
