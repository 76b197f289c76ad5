import { useEffect, useEffectEvent } from 'react';
import { appState } from '../platform/appState';

/**
 * Runs the poll at once and then at every interval, as long as it is enabled and the app is in
 * front; each return to the front starts with a run. Runs are not awaited: a poll that must not
 * overlap guards itself.
 */
export function usePolling(poll: () => unknown, intervalMs: number, enabled = true): void {
  const run = useEffectEvent(poll);

  useEffect(() => {
    if (!enabled) return undefined;
    let timer: ReturnType<typeof setInterval> | undefined;
    const stop = (): void => {
      clearInterval(timer);
      timer = undefined;
    };
    const start = (): void => {
      if (timer !== undefined) return;
      timer = setInterval(() => run(), intervalMs);
      run();
    };
    if (appState.isInFront()) start();
    const unsubscribe = appState.subscribe((inFront) => (inFront ? start() : stop()));
    return () => {
      unsubscribe();
      stop();
    };
  }, [intervalMs, enabled]);
}
