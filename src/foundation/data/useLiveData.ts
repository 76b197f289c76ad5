import { startTransition, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { CopiesRead } from './copiesRead';
import { keepSame } from './keepSame';
import { useNewestWins } from './newestWins';
import { notingCopies } from '../offline/cache';
import { reasonOf } from '../requests/failures';
import { onSignedIn } from '../session/session';
import { usePolling } from './usePolling';

/**
 * What a page shows of the back office, read again and again while the page is in front. A failed read
 * leaves it as it was, and what has not changed stays the same object: only its news is drawn again.
 * `otherwise` is said of a failure without words.
 */
export function useLiveData<T>(read: () => Promise<T>, everyMs: number, active: boolean, otherwise?: string) {
  const [data, setData] = useState<T | null>(null);
  const [error, setError] = useState('');
  const [refreshing, setRefreshing] = useState(false);
  const reads = useNewestWins();
  const copies = use(CopiesRead);
  const underWay = useRef(0);

  /**
   * A read after a change drops what an earlier one still has to say: it may not know of the change.
   * `draw` says when its news may be drawn.
   */
  async function readWith(draw: (show: () => void) => void): Promise<void> {
    const isNewest = reads.ask();
    underWay.current++;
    let problem = '';
    try {
      const fresh = await notingCopies(copies, read);
      if (isNewest()) draw(() => setData((before) => keepSame(before, fresh)));
    } catch (reason) {
      problem = reasonOf(reason, otherwise);
    }
    underWay.current--;
    if (!isNewest()) return;
    setError(problem);
    setRefreshing(false);
  }

  const reload = (): Promise<void> => readWith((show) => show());

  /** Shows at once what is known to have changed. */
  const change = (alter: (data: T) => T): void => {
    setData((now) => now && alter(now));
    // What is being read may be from before.
    if (underWay.current) void reload();
  };

  // Nobody waits for a poll's news, so taps and scrolling go before it. On a slow line each poll would otherwise drop the one before it, and none would ever be shown.
  usePolling(() => underWay.current || readWith(startTransition), everyMs, active);

  // Whoever signs in again over an open page would read until the next poll that he has to.
  const readAgain = useEffectEvent(() => error && void reload());
  useEffect(() => onSignedIn.add(() => void readAgain()), []);

  return {
    data,
    /** Why the last read failed; empty once one went well. */
    error,
    refreshing,
    reload,
    /** Reads again for somebody who waits for it. */
    refresh(): void {
      setRefreshing(true);
      void reload();
    },
    change,
  };
}
