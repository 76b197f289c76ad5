import { useEffect, useState } from 'react';
import type { Id } from '../foundation/records/ids';
import { type CustomerAddress, fetchCustomerAddresses } from './placesClient';

const NONE: CustomerAddress[] = [];

/**
 * A customer's saved addresses; empty if `customer` is null. Pass a new object as `reloadKey` after an address was
 * saved, to load the addresses from the back office instead of the phone's cache.
 */
export function useCustomerAddresses(
  customer: { customer_id?: Id; phone: string } | null,
  reloadKey: object | null = null,
): { addresses: CustomerAddress[]; isLoading: boolean } {
  const { customer_id, phone = '' } = customer ?? {};
  const owner = customer && `${customer_id ?? ''} ${phone}`;
  const [loaded, setLoaded] = useState<{ owner: string; addresses: CustomerAddress[] } | null>(null);

  useEffect(() => {
    if (owner === null) return undefined;
    let isCurrent = true;
    void fetchCustomerAddresses({ customer_id, phone, forceRefresh: reloadKey !== null }).then((found) => {
      if (isCurrent) setLoaded({ owner, addresses: found.filter(({ address }) => address) });
    });
    return () => {
      isCurrent = false;
    };
  }, [owner, customer_id, phone, reloadKey]);

  const isRead = loaded?.owner === owner;
  return { addresses: isRead ? loaded!.addresses : NONE, isLoading: owner !== null && !isRead };
}
