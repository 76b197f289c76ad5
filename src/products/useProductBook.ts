import { startTransition, useEffect, useEffectEvent, useState } from 'react';
import { reuseUnchanged } from '../foundation/data/reuseUnchanged';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { usePageData } from '../foundation/data/usePageData';
import type { ProductList } from './productRecords';
import { onGradeStockCounted } from './productWrites';
import { cachedProductsList, onProductBookUpdate, refreshProductsList } from './productsClient';
import { applyToProductList } from './waitingChanges';

/** The product list for a page: the cached copy first, then each newer list from the back office. */
export function useProductBook(active: boolean) {
  const [book, setBook] = useState<ProductList | null>(null);
  const readings = useLatestOnlyGuard();

  /** Unchanged products stay the same objects, so that only changed ones render again. */
  const show = (fresh: ProductList): void =>
    startTransition(() => setBook((before) => reuseUnchanged(before, fresh)));
  const showUpdate = useEffectEvent(show);
  useEffect(() => onProductBookUpdate((fresh) => showUpdate(fresh)), []);
  useEffect(
    () =>
      onGradeStockCounted((counted) => setBook((now) => now && applyToProductList(now, { at: 0, counted }))),
    [],
  );

  const { error, refreshing, refresh } = usePageData({
    active,
    async read() {
      const isNewest = readings.startRequest();
      const stored = book ? null : await cachedProductsList();
      if (stored) setBook((now) => now ?? stored);
      const fresh = await refreshProductsList();
      if (isNewest()) show(fresh);
    },
    fallbackError: '',
  });

  return {
    book,
    /** Why the last load failed. */
    error,
    refreshing,
    refresh,
    change: (alter: (now: ProductList) => ProductList): void => setBook((now) => now && alter(now)),
  };
}
