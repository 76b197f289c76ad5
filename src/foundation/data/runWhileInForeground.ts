import { appState } from '../../platform/appState';

/**
 * Calls `start` whenever the app comes to the foreground, and the function that `start` returned whenever it leaves it.
 * Returns the function that ends both.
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
