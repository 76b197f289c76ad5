import { useEffect, useEffectEvent, useState } from 'react';
import { digitsOf } from '../foundation/mobile';
import type { Customer } from '../foundation/saleRecords';
import { checkCustomer, searchCustomers } from '../pos/customers';

const PAUSE_MS = 350;

type Search = {
  mode: 'mobile' | 'name';
  text: string;
  isChosen: boolean;
  /** Hears of the very customer whose ten digits were typed. */
  onFound: (customer: Customer) => void;
};

const NOTHING: { query: string; customers: Customer[] } = { query: '', customers: [] };

/**
 * Finds customers while somebody types: a list for every pause, and in mobile mode the very customer as
 * soon as ten digits stand. Answers to an earlier text are dropped.
 */
export function useCustomerSearch({ mode, text, isChosen, onFound }: Search): {
  /** What the last search found, until the next one answers. */
  results: Customer[];
  isSearching: boolean;
} {
  const trimmed = text.trim();
  const query = trimmed && (mode === 'name' || trimmed.length >= 3) ? trimmed : '';
  const [found, setFound] = useState(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  useEffect(() => {
    if (!query) return;
    let wanted = true;
    const timer = setTimeout(async () => {
      const customers = await searchCustomers(query);
      if (wanted) setFound({ query, customers });
    }, PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [query]);

  const hear = useEffectEvent(onFound);
  const digits = mode === 'mobile' && !isChosen ? digitsOf(text) : '';
  useEffect(() => {
    if (digits.length !== 10) return;
    let wanted = true;
    void checkCustomer(digits).then((customer) => {
      if (wanted && customer) hear(customer);
    });
    return () => {
      wanted = false;
    };
  }, [digits]);

  return { results: found.customers, isSearching: found.query !== query };
}
