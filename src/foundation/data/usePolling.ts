import { useEffect, useEffectEvent } from 'react';
import { runWhileInForeground } from './runWhileInForeground';

/**
 * Calls `poll` at once and then at every interval while the app is in the foreground, and at once on each return
 * there. Does not wait for the result, so if two calls must not overlap, `poll` itself has to prevent that. Returns
 * the function that stops the polling.
 */
export const startPolling = (poll: () => unknown, intervalMs: number): (() => void) =>
  runWhileInForeground(() => {
    const timer = setInterval(poll, intervalMs);
    poll();
    return () => clearInterval(timer);
  });

/** Polls while the component is mounted and `enabled` is true. */
export function usePolling(poll: () => unknown, intervalMs: number, enabled = true): void {
  const run = useEffectEvent(poll);
  useEffect(() => (enabled ? startPolling(() => run(), intervalMs) : undefined), [intervalMs, enabled]);
}
