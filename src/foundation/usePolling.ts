import { useEffect, useEffectEvent } from 'react';
import { appState } from '../platform/appState';

/**
 * Runs the poll at once and then at every interval, as long as the app is in front; each return to the
 * front starts with a run. Runs are not awaited: a poll that must not overlap guards itself. Answers the end.
 */
export function startPolling(poll: () => unknown, intervalMs: number): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const stop = (): void => {
    clearInterval(timer);
    timer = undefined;
  };
  const start = (): void => {
    if (timer !== undefined) return;
    timer = setInterval(poll, intervalMs);
    poll();
  };
  if (appState.isInFront()) start();
  const unsubscribe = appState.subscribe((inFront) => (inFront ? start() : stop()));
  return () => {
    unsubscribe();
    stop();
  };
}

/** The same as long as a component is there and the poll is enabled. */
export function usePolling(poll: () => unknown, intervalMs: number, enabled = true): void {
  const run = useEffectEvent(poll);
  useEffect(() => (enabled ? startPolling(() => run(), intervalMs) : undefined), [intervalMs, enabled]);
}
