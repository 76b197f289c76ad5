import { useEffect, useEffectEvent } from 'react';
import { whileInFront } from './whileInFront';

/**
 * Runs the poll at once and then at every interval, as long as the app is in front; each return to the
 * front starts with a run. Runs are not awaited: a poll that must not overlap guards itself. Answers the end.
 */
export const startPolling = (poll: () => unknown, intervalMs: number): (() => void) =>
  whileInFront(() => {
    const timer = setInterval(poll, intervalMs);
    poll();
    return () => clearInterval(timer);
  });

/** Polls as long as a component is there and the poll is enabled. */
export function usePolling(poll: () => unknown, intervalMs: number, enabled = true): void {
  const run = useEffectEvent(poll);
  useEffect(() => (enabled ? startPolling(() => run(), intervalMs) : undefined), [intervalMs, enabled]);
}
