import { useEffect, useState } from 'react';
import { lastTen } from '../../foundation/mobile';
import { num } from '../../foundation/numbers';
import type { PosBill } from '../../foundation/saleRecords';
import { type CustomerAddress, fetchCustomerAddresses } from '../../orders/dispatchClient';
import { buyerOf, type CheckoutState, isChosen } from '../checkoutState';
import type { Pin } from './placeEntries';

export const sourceOf = ({ source }: CustomerAddress): string => source || 'Saved';

/** Without a pin the rider has to search for the address. */
export function pinOf(saved: CustomerAddress): Pin | null {
  const [lat, lng] = [num(saved.lat), num(saved.lng)];
  return lat && lng ? { lat, lng, tag: sourceOf(saved), ofAddress: true } : null;
}

/** The saved addresses of the chosen customer, and of whoever one has just been saved for. */
export function useAddressBook(
  state: CheckoutState,
  bill: PosBill,
): { addresses: CustomerAddress[]; noteSaved: () => void } {
  const id = isChosen(bill.customer) ? bill.customer.id : undefined;
  const phone = lastTen(buyerOf(state, bill).mobile);
  const owner = `${id ?? ''} ${phone}`;
  const [book, setBook] = useState<{ owner: string; addresses: CustomerAddress[] } | null>(null);
  const [saved, setSaved] = useState<{ owner: string } | null>(null);

  useEffect(() => {
    const isNew = saved?.owner === owner;
    if (id === undefined && !isNew) return undefined;
    let wanted = true;
    void fetchCustomerAddresses({ customer_id: id, phone, forceRefresh: isNew }).then((found) => {
      if (wanted) setBook({ owner, addresses: found.filter(({ address }) => address) });
    });
    return () => {
      wanted = false;
    };
  }, [id, phone, owner, saved]);

  return {
    addresses: book?.owner === owner ? book.addresses : [],
    noteSaved: () => setSaved({ owner }),
  };
}
