import { startTransition, useEffect, useEffectEvent, useState } from 'react';
import { keepSame } from '../foundation/keepSame';
import { useNewestWins } from '../foundation/newestWins';
import { reasonOf } from '../foundation/requests/failures';
import type { ProductList } from './productRecords';
import { fetchProductsList, onBookUpdate, refreshProductsList } from './productsClient';

/** The product book as a page shows it: the phone's copy at once, then whatever the back office says. */
export function useProductBook(active: boolean) {
  const [book, setBook] = useState<ProductList | null>(null);
  const [error, setError] = useState('');
  const [refreshing, setRefreshing] = useState(false);
  const loads = useNewestWins();

  /** What has not changed stays the same object, so that only news is drawn again. */
  const show = (fresh: ProductList): void =>
    startTransition(() => {
      setBook((before) => keepSame(before, fresh));
      setError('');
    });

  function load(read: () => Promise<ProductList>): Promise<void> {
    const isNewest = loads.ask();
    return read()
      .then(
        (fresh) => isNewest() && show(fresh),
        (problem: unknown) => {
          console.warn('Failed to load products', problem);
          if (isNewest()) setError(reasonOf(problem));
        },
      )
      .then(() => {
        if (isNewest()) setRefreshing(false);
      });
  }

  const open = useEffectEvent(() => load(fetchProductsList));
  const hear = useEffectEvent(show);
  useEffect(() => onBookUpdate((fresh) => hear(fresh)), []);
  useEffect(() => {
    if (active) void open();
  }, [active]);

  return {
    book,
    /** Why the last load failed. */
    error,
    refreshing,
    refresh(): void {
      setRefreshing(true);
      void load(refreshProductsList);
    },
    change: (alter: (now: ProductList) => ProductList): void => setBook((now) => now && alter(now)),
  };
}
