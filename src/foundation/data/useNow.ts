import { useEffect, useState } from 'react';
import { appState } from '../../platform/appState';
import { clock } from '../../platform/clock';

/**
 * The current time, updated at every interval and when the app returns to the foreground. Pass it as an argument to the
 * functions that need the time: React Compiler does not call a function again whose arguments are the same.
 */
export function useNow(everyMs: number): number {
  const [now, setNow] = useState(clock.now);
  useEffect(() => {
    const update = (): void => setNow(clock.now());
    const timer = setInterval(update, everyMs);
    const unsubscribe = appState.subscribe((inFront) => inFront && update());
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [everyMs]);
  return now;
}
