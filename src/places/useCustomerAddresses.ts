import { useEffect, useState } from 'react';
import type { Id } from '../foundation/records/ids';
import { type CustomerAddress, fetchCustomerAddresses } from './placesClient';

const NONE: CustomerAddress[] = [];

/**
 * The saved addresses of a customer, of nobody when there is none to ask for. One that was saved a moment
 * ago is read past the phone's copy: `news` is another object each time.
 */
export function useCustomerAddresses(
  customer: { customer_id?: Id; phone: string } | null,
  news: object | null = null,
): { addresses: CustomerAddress[]; isLoading: boolean } {
  const { customer_id, phone = '' } = customer ?? {};
  const owner = customer && `${customer_id ?? ''} ${phone}`;
  const [book, setBook] = useState<{ owner: string; addresses: CustomerAddress[] } | null>(null);

  useEffect(() => {
    if (owner === null) return undefined;
    let wanted = true;
    void fetchCustomerAddresses({ customer_id, phone, forceRefresh: news !== null }).then((found) => {
      if (wanted) setBook({ owner, addresses: found.filter(({ address }) => address) });
    });
    return () => {
      wanted = false;
    };
  }, [owner, customer_id, phone, news]);

  const isRead = book?.owner === owner;
  return { addresses: isRead ? book!.addresses : NONE, isLoading: owner !== null && !isRead };
}
