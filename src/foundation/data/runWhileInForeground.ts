import { appState } from '../../platform/appState';

/**
 * Calls `start` now if the app is in the foreground, and whenever it returns there. When the app leaves the foreground,
 * calls the cleanup function that `start` has returned. Returns a function that cleans up and stops listening.
 */
export function runWhileInForeground(start: () => () => void): () => void {
  let stop: (() => void) | undefined;
  const update = (inFront: boolean): void => {
    if (inFront) return void (stop ??= start());
    stop?.();
    stop = undefined;
  };
  update(appState.isInFront());
  const unsubscribe = appState.subscribe(update);
  return () => {
    unsubscribe();
    stop?.();
  };
}
