import { useState } from 'react';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import type { PurchaseBill } from './purchaseRecords';
import { fetchPurchasesList } from './purchasesClient';

const PAUSE_MS = 350;

const read = (query: string) => fetchPurchasesList({ query });

const NONE: readonly PurchaseBill[] = [];

/** The purchase bills, or those among them that somebody looks for. */
export function usePurchaseList(active: boolean) {
  const [search, setSearch] = useState('');
  const query = useDebounced(search.trim(), search ? PAUSE_MS : 0);

  const page = usePageData({ active, what: query, read, otherwise: 'Could not load bills' });
  const { data, isFormer, error } = page;
  /** A bill that is entered twice has to be noticed also while somebody looks for others. */
  const [all, setAll] = useState(NONE);
  if (data && !query && !isFormer && data.bills !== all) setAll(data.bills);

  return {
    ...page,
    // What was found for another word must not be read as found for this one.
    data: isFormer && error ? undefined : data,
    search,
    setSearch,
    all,
  };
}
