import { useState } from 'react';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { usePageData } from '../foundation/data/usePageData';
import type { PurchaseInit } from './purchaseRecords';
import { fetchPurchaseInit } from './purchasesClient';
import { searchPurchasableItems } from './search/itemSearch';

/** Loads the lists that are needed to enter a purchase. A bill can be started before they have arrived. */
export function usePurchaseInit(active: boolean) {
  const [init, setInit] = useState<PurchaseInit | null>(null);
  const readings = useLatestOnlyGuard();

  async function read(): Promise<PurchaseInit> {
    const isNewest = readings.startRequest();
    const fresh = await fetchPurchaseInit();
    if (!isNewest()) return fresh;
    setInit(fresh);
    // Search once now, because indexing a thousand names would delay the first key press in the search.
    setTimeout(() => searchPurchasableItems(fresh.products, fresh.products[0]?.name ?? ''));
    return fresh;
  }
  const { reload } = usePageData({ active, read, fallbackError: '' });

  return {
    init,
    reload,
    /** Returns the loaded lists, or loads them; null when that fails. */
    ensure: async (): Promise<PurchaseInit | null> => init ?? read().catch(() => null),
    /**
     * Changes the lists after something was added to them. A running load is dropped, because it may not
     * include the addition.
     */
    change(alter: (init: PurchaseInit | null) => PurchaseInit | null): void {
      readings.drop();
      setInit(alter);
    },
  };
}
