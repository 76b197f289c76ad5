import { useState } from 'react';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import type { PurchaseBill } from './purchaseRecords';
import { fetchPurchasesList } from './purchasesClient';

const SEARCH_DELAY_MS = 350;

const read = (query: string) => fetchPurchasesList({ query });

const NONE: readonly PurchaseBill[] = [];

/** The purchase bills, or the results of a search in them. */
export function usePurchaseList(active: boolean) {
  const [search, setSearch] = useState('');
  const query = useDebounced(search.trim(), search ? SEARCH_DELAY_MS : 0);

  const page = usePageData({ active, params: query, read, fallbackError: 'Could not load bills' });
  const { data, isPreviousData, error } = page;
  /** All bills, which are also needed during a search to detect a bill that is entered twice. */
  const [all, setAll] = useState(NONE);
  if (data && !query && !isPreviousData && data.bills !== all) setAll(data.bills);

  return {
    ...page,
    // When a search fails, do not show the results of the previous one.
    data: isPreviousData && error ? undefined : data,
    search,
    setSearch,
    all,
  };
}
