import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { lineWeightGrams } from '../../catalogue/pricing';
import { checkCustomer } from '../../customers/customers';
import { netStatus } from '../../foundation/requests/netStatus';
import { lastTenDigits } from '../../foundation/texts/mobile';
import { readIndianMobile, valueOr } from '../../foundation/texts/typedInput';
import { fetchOrderRules } from '../../places/orderRules';
import { pincodeIn } from '../../places/pincode';
import { geocode } from '../../places/placesClient';
import {
  type CheckoutAction,
  type CheckoutState,
  hasBackOfficeId,
  type OpenBill,
  uniqueBillKey,
} from './checkoutState';
import { deliveryPlaceKey, deliveryPosition } from './delivery/placeEntries';
import { needsAddress } from './documentTypes';

/**
 * Wait before a lookup, because ten digits may be the beginning of a longer number such as 91 98220 12345.
 */
const LOOKUP_DELAY_MS = 350;
/** Longer, because people pause at the commas while they take down an address. */
const ADDRESS_LOOKUP_DELAY_MS = 1000;
/** The longest time for which Save waits for an answer. */
const LOOKUP_TIMEOUT_MS = 3000;

type Lookup<Found> = { pauseMs?: number; find: () => Promise<Found>; hear: (found: Found) => void };

/**
 * Runs a lookup once `sought` has not changed for a moment. Returns whether Save has to wait for the answer.
 */
export function useLookup<Found>(
  sought: string,
  { pauseMs = LOOKUP_DELAY_MS, find, hear }: Lookup<Found>,
): boolean {
  const [settled, setSettled] = useState('');
  if (settled && settled !== sought) setSettled('');
  const ask = useEffectEvent(find);
  const tell = useEffectEvent(hear);
  useEffect(() => {
    if (!sought) return undefined;
    let wanted = true;
    const settle = (): void => setSettled(sought);
    const patience = setTimeout(settle, pauseMs + LOOKUP_TIMEOUT_MS);
    const pause = setTimeout(async () => {
      const found = await ask();
      if (!wanted) return;
      tell(found);
      settle();
    }, pauseMs);
    return () => {
      wanted = false;
      clearTimeout(pause);
      clearTimeout(patience);
    };
  }, [sought, pauseMs]);
  return sought !== settled;
}

type LookupInputs = {
  visible: boolean;
  state: CheckoutState;
  bill: OpenBill;
  subtotal: number;
  dispatch: (action: CheckoutAction) => void;
};

/**
 * Finds the customer whose complete number is typed. Otherwise the sale would lack their name, GST number and
 * earlier dues.
 */
function useCustomerLookup({ visible, state, dispatch }: LookupInputs): boolean {
  const { customer, searchMode, searchText, typedName } = state;
  const typed = visible && searchMode === 'mobile' ? valueOr(readIndianMobile(searchText), '') : '';
  const sought = hasBackOfficeId(customer) && typed === lastTenDigits(customer.mobile) ? '' : typed;
  return useLookup(sought, {
    find: () => checkCustomer(sought),
    hear(found) {
      if (!found || lastTenDigits(found.mobile) !== sought) return;
      // A typed name takes precedence over the one stored on the phone, but not over the back office's.
      const name = hasBackOfficeId(found) ? found.name : typedName || found.name;
      dispatch({ type: 'customerChosen', customer: { ...found, name }, isTyping: true });
    },
  });
}

/**
 * Finds the position of a typed address that has neither pin nor pincode, because the delivery charge depends
 * on it.
 */
function useAddressLookup({ visible, state, dispatch }: LookupInputs): boolean {
  const { address, typedCharge } = state;
  const isUnknown =
    visible && needsAddress(state.documentType) && !deliveryPlaceKey(state) && typedCharge === null;
  return useLookup(isUnknown && address.trim() ? address : '', {
    pauseMs: ADDRESS_LOOKUP_DELAY_MS,
    find: () => geocode({ q: address.trim() }),
    hear(found) {
      if (found) dispatch({ type: 'addressFound', found: { lat: found.lat, lng: found.lng, address } });
    },
  });
}

/**
 * Asks the back office how the order can be delivered and at what charge, after every change that matters.
 */
function useOrderRules({ visible, state, bill, subtotal, dispatch }: LookupInputs): boolean {
  const { gift, customer, address } = state;
  const place = deliveryPlaceKey(state);
  const grams = bill.cart.reduce((sum, line) => sum + lineWeightGrams(line), 0);
  // There is no answer while offline, so the request is repeated when the connection returns.
  const reconnects = useSyncExternalStore(netStatus.onReconnect, netStatus.reconnectCount);
  const question = [uniqueBillKey(bill), customer.id, place, subtotal, grams, gift, reconnects].join(' ');
  return useLookup(visible && needsAddress(state.documentType) && place ? question : '', {
    find: () =>
      fetchOrderRules({ ...deliveryPosition(state), pincode: pincodeIn(address), subtotal, grams, gift }),
    hear: (rules) => rules && dispatch({ type: 'rulesAnswered', rules, place }),
  });
}

/** Whether Save has to wait for a lookup, because the sale would otherwise be saved with wrong data. */
export function usePendingLookups(sale: LookupInputs): boolean {
  const isAwaitingRules = useOrderRules(sale);
  const isAwaitingCustomer = useCustomerLookup(sale);
  const isAwaitingPosition = useAddressLookup(sale);
  return isAwaitingRules || isAwaitingCustomer || isAwaitingPosition;
}
