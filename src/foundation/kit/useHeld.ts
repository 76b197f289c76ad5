import { useEffect, useState } from 'react';

const LONGEST_MS = 20_000;

/**
 * Whether a sheet keeps somebody who waits for what runs in it. It does so for a while, that nobody misses how it ends;
 * then he may go, and it ends without him: behind a sheet that does not close lies the counter.
 */
export function useHeld(runs: boolean, longestMs = LONGEST_MS): boolean {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!runs) return undefined;
    const timer = setTimeout(() => setLong(true), longestMs);
    return () => {
      clearTimeout(timer);
      setLong(false);
    };
  }, [runs, longestMs]);
  return runs && !isLong;
}
