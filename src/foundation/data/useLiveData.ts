import { startTransition, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { UsedCacheFilesContext } from './usedCacheFiles';
import { reuseUnchanged } from './reuseUnchanged';
import { useLatestOnlyGuard } from './latestOnlyGuard';
import { trackCacheFiles } from '../offline/cache';
import { describeError } from '../requests/failures';
import { onSignedIn } from '../session/session';
import { usePolling } from './usePolling';

/**
 * Polls data from the back office while the page is in front. After a failed read the old data stays. Unchanged parts
 * keep their object reference, so that only what has changed is rendered again. `fallbackMessage` is the error text for
 * a failure that brings none of its own.
 */
export function useLiveData<T>(
  read: () => Promise<T>,
  everyMs: number,
  active: boolean,
  fallbackMessage?: string,
) {
  const [data, setData] = useState<T | null>(null);
  const [error, setError] = useState('');
  const [refreshing, setRefreshing] = useState(false);
  const reads = useLatestOnlyGuard();
  const usedCacheFiles = use(UsedCacheFilesContext);
  const pendingReads = useRef(0);

  /**
   * Starting a read makes earlier ones stale, because their data may be from before a change. `render` decides whether
   * the state update is urgent.
   */
  async function readWith(render: (update: () => void) => void): Promise<void> {
    const isNewest = reads.startRequest();
    pendingReads.current++;
    let message = '';
    try {
      const fresh = await trackCacheFiles(usedCacheFiles, read);
      if (isNewest()) render(() => setData((before) => reuseUnchanged(before, fresh)));
    } catch (failure) {
      message = describeError(failure, fallbackMessage);
    }
    pendingReads.current--;
    if (!isNewest()) return;
    setError(message);
    setRefreshing(false);
  }

  const reload = (): Promise<void> => readWith((update) => update());

  /** Changes the shown data at once, after an action whose result is known. */
  const change = (alter: (data: T) => T): void => {
    setData((before) => before && alter(before));
    // A read that is still running may return the data from before the change.
    if (pendingReads.current) void reload();
  };

  // Polled updates are not urgent, so taps and scrolling go first. No poll starts while a read is running: on a slow
  // connection each poll would otherwise make the one before it stale, and no data would ever be shown.
  usePolling(() => pendingReads.current || readWith(startTransition), everyMs, active);

  // After a new sign-in an open page would otherwise show its "please sign in" error until the next poll.
  const readAgain = useEffectEvent(() => error && void reload());
  useEffect(() => onSignedIn.add(() => void readAgain()), []);

  return {
    data,
    /** Error text of the last read; empty if it succeeded. */
    error,
    refreshing,
    reload,
    /** Reads again with the refresh spinner, after a pull on the list. */
    refresh(): void {
      setRefreshing(true);
      void reload();
    },
    change,
  };
}
