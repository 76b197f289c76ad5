import { appState } from '../../platform/appState';

/** Keeps something going as long as the app is in front: `start` answers how to stop it. Answers the end. */
export function whileInFront(start: () => () => void): () => void {
  let stop: (() => void) | undefined;
  const follow = (inFront: boolean): void => {
    if (inFront) return void (stop ??= start());
    stop?.();
    stop = undefined;
  };
  follow(appState.isInFront());
  const unsubscribe = appState.subscribe(follow);
  return () => {
    unsubscribe();
    stop?.();
  };
}
