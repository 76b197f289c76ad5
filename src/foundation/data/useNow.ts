import { useEffect, useState } from 'react';
import { appState } from '../../platform/appState';
import { clock } from '../../platform/clock';

/**
 * The time, told anew at every interval and when the app comes back to the front: for ages, minutes and days
 * on the screen. Hand it on to what reckons with it; a call that takes nothing new is not made again.
 */
export function useNow(everyMs: number): number {
  const [now, setNow] = useState(clock.now);
  useEffect(() => {
    const tell = (): void => setNow(clock.now());
    const timer = setInterval(tell, everyMs);
    const unsubscribe = appState.subscribe((inFront) => inFront && tell());
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [everyMs]);
  return now;
}
