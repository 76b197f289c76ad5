import { useEffect, useEffectEvent } from 'react';
import { digitsOf } from '../../foundation/texts/mobile';
import type { Customer } from '../../foundation/records/saleRecords';
import { useFound } from '../../foundation/data/useFound';
import { checkCustomer, searchCustomers } from '../../customers/customers';

const PAUSE_MS = 350;

type Search = {
  mode: 'mobile' | 'name';
  text: string;
  isChosen: boolean;
  /** Hears of the very customer whose ten digits were typed. */
  onFound: (customer: Customer) => void;
};

/**
 * Finds customers while somebody types: a list for every pause, and in mobile mode the very customer as
 * soon as ten digits stand. Answers to an earlier text are dropped.
 */
export function useCustomerSearch({ mode, text, isChosen, onFound }: Search) {
  const trimmed = text.trim();
  const query = trimmed && (mode === 'name' || trimmed.length >= 3) ? trimmed : '';
  const search = useFound(query, PAUSE_MS, searchCustomers);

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

  return search;
}
