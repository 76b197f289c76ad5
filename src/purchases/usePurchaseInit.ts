import { useState } from 'react';
import { useNewestWins } from '../foundation/data/newestWins';
import { usePageData } from '../foundation/data/usePageData';
import type { PurchaseInit } from './purchaseRecords';
import { fetchPurchaseInit } from './purchasesClient';
import { foundItems } from './search/itemSearch';

/** What purchases are entered against, as fresh as it can be had. Without it a bill can be begun all the same. */
export function usePurchaseInit(active: boolean) {
  const [init, setInit] = useState<PurchaseInit | null>(null);
  const readings = useNewestWins();

  async function read(): Promise<PurchaseInit> {
    const isNewest = readings.ask();
    const fresh = await fetchPurchaseInit();
    if (!isNewest()) return fresh;
    setInit(fresh);
    // A thousand names take a moment to learn: it must not be the first keystroke's.
    setTimeout(() => foundItems(fresh.products, fresh.products[0]?.name ?? ''));
    return fresh;
  }
  const { reload } = usePageData({ active, read, otherwise: '' });

  return {
    init,
    reload,
    /** What there is already, else what comes. */
    ensure: async (): Promise<PurchaseInit | null> => init ?? read().catch(() => null),
    /** Somebody has added to it. A reading that is under way may not know of that. */
    change(alter: (init: PurchaseInit | null) => PurchaseInit | null): void {
      readings.drop();
      setInit(alter);
    },
  };
}
