import { useEffect, useState } from 'react';
import type { Customer } from '../foundation/saleRecords';
import { searchCustomers } from './customers';

const NOTHING: { query: string; customers: Customer[] } = { query: '', customers: [] };

/** Customers found for what somebody types, once he pauses. Answers to an earlier text are dropped. */
export function useFoundCustomers(
  query: string,
  pauseMs: number,
): {
  /** What the last search found, until the next one answers. */
  results: Customer[];
  isSearching: boolean;
} {
  const [found, setFound] = useState(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  useEffect(() => {
    if (!query) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      const customers = await searchCustomers(query);
      if (wanted) setFound({ query, customers });
    }, pauseMs);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [query, pauseMs]);

  return { results: found.customers, isSearching: found.query !== query };
}
