import { useRef, useState } from 'react';
import { useNewestWins } from '../../foundation/newestWins';
import { messageOf } from '../../foundation/requests/failures';
import { usePolling } from '../../foundation/usePolling';
import { fetchPackingBoard } from './packingBoard';
import { keepTicksOf } from './packTicks';

type Board = Awaited<ReturnType<typeof fetchPackingBoard>>;

const POLL_MS = 15_000;

/** The packers' board, read again and again while it is in front. What is shown outlives a failed load. */
export function usePackingBoard(active: boolean) {
  const [board, setBoard] = useState<Board | null>(null);
  const [error, setError] = useState('');
  const [refreshing, setRefreshing] = useState(false);
  const loads = useNewestWins();
  const underWay = useRef(0);

  /** A load after a step drops what an earlier one still has to say: it may not know of the step. */
  async function reload(): Promise<void> {
    const isNewest = loads.ask();
    underWay.current++;
    try {
      const loaded = await fetchPackingBoard();
      if (!loaded.fromCache) keepTicksOf(loaded.orders.map(({ id }) => id));
      if (!isNewest()) return;
      setBoard(loaded);
      setError('');
    } catch (reason) {
      if (isNewest()) setError(messageOf(reason) || 'Orders load nahi hue');
    } finally {
      underWay.current--;
      if (isNewest()) setRefreshing(false);
    }
  }

  // On a slow line each poll would otherwise drop the one before it, and none would ever be shown.
  usePolling(() => underWay.current || reload(), POLL_MS, active);

  return {
    orders: board?.orders ?? [],
    isSaved: board?.fromCache ?? false,
    isLoading: !board && !error,
    /** Of interest only while there is nothing to show. */
    error: board?.orders.length ? '' : error,
    refreshing,
    reload,
    refresh(): void {
      setRefreshing(true);
      void reload();
    },
    retry(): void {
      setError('');
      void reload();
    },
  };
}

export type PackingBoard = ReturnType<typeof usePackingBoard>;
