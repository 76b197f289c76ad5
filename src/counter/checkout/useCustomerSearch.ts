import { useEffect, useEffectEvent } from 'react';
import { lastTen } from '../../foundation/texts/mobile';
import { readOwnMobile, valueOr } from '../../foundation/texts/typed';
import type { Customer } from '../../foundation/records/saleRecords';
import { useFound } from '../../foundation/data/useFound';
import { checkCustomer, searchCustomers } from '../../customers/customers';

const PAUSE_MS = 350;

type Search = {
  mode: 'mobile' | 'name';
  text: string;
  /** The number of whoever is chosen already. */
  chosenMobile: string;
  /** Hears of the very customer whose whole number was typed. */
  onFound: (customer: Customer) => void;
};

/**
 * Finds customers once somebody who types pauses: a list, and in mobile mode the very customer of a whole
 * number. Before the pause it may be the beginning of another one, as 91 98220 123 is. Answers to an earlier
 * text are dropped.
 */
export function useCustomerSearch({ mode, text, chosenMobile, onFound }: Search) {
  const trimmed = text.trim();
  const mobile = mode === 'mobile' ? valueOr(readOwnMobile(text), '') : '';
  const isFound = mobile !== '' && mobile === lastTen(chosenMobile);
  const sought = mobile || trimmed;
  const query = !isFound && (mode === 'name' || sought.length >= 3) ? sought : '';
  const search = useFound(query, PAUSE_MS, searchCustomers);

  const hear = useEffectEvent(onFound);
  const whole = isFound ? '' : mobile;
  useEffect(() => {
    if (!whole) return undefined;
    let wanted = true;
    const pause = setTimeout(async () => {
      const customer = await checkCustomer(whole);
      if (wanted && customer && lastTen(customer.mobile) === whole) hear(customer);
    }, PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(pause);
    };
  }, [whole]);

  return search;
}
