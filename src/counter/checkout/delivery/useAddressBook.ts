import { useState } from 'react';
import { lastTenDigits } from '../../../foundation/texts/mobile';
import type { CustomerAddress } from '../../../places/placesClient';
import { useCustomerAddresses } from '../../../places/useCustomerAddresses';
import { checkoutBuyer, type CheckoutState, hasBackOfficeId } from '../checkoutState';
import type { Pin } from './placeEntries';

export const addressSourceLabel = ({ source }: CustomerAddress): string => source || 'Saved';

/** The position of a saved address; null if it has none. */
export function deliveryPinOfAddress(saved: CustomerAddress): Pin | null {
  const { lat, lng } = saved;
  return lat && lng ? { lat, lng, tag: addressSourceLabel(saved), ofAddress: true } : null;
}

/** The saved addresses of the chosen customer, or of a new one once an address was saved for them. */
export function useAddressBook(state: CheckoutState): {
  addresses: CustomerAddress[];
  noteSaved: () => void;
} {
  const customer_id = hasBackOfficeId(state.customer) ? state.customer.id : undefined;
  const phone = lastTenDigits(checkoutBuyer(state).mobile);
  const owner = `${customer_id ?? ''} ${phone}`;
  const [saved, setSaved] = useState<{ owner: string } | null>(null);
  const news = saved?.owner === owner ? saved : null;
  const isKnown = customer_id !== undefined || news !== null;
  const { addresses } = useCustomerAddresses(isKnown ? { customer_id, phone } : null, news);
  return { addresses, noteSaved: () => setSaved({ owner }) };
}
