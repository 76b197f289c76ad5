import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { lineWeight } from '../../catalogue/pricing';
import { checkCustomer } from '../../customers/customers';
import { netStatus } from '../../foundation/requests/netStatus';
import { lastTen } from '../../foundation/texts/mobile';
import { readOwnMobile, valueOr } from '../../foundation/texts/typed';
import { fetchOrderRules } from '../../places/orderRules';
import { pincodeIn } from '../../places/pincode';
import { geocode } from '../../places/placesClient';
import { billKeyOf, type CheckoutAction, type CheckoutState, isChosen, type OpenBill } from './checkoutState';
import { placeOf, pointOf } from './delivery/placeEntries';
import { needsAddress } from './documentTypes';

/** Before that it may be the beginning of another number, as 91 98220 123 is. */
const PAUSE_MS = 350;
/** Whoever writes down an address that is told to them pauses at its commas. */
const ADDRESS_PAUSE_MS = 1000;
/** A sale waits no longer for an answer than this. */
const PATIENCE_MS = 3000;

type Lookup<Found> = { pauseMs?: number; find: () => Promise<Found>; hear: (found: Found) => void };

/** Looks up what is sought once nobody has changed it for a moment. Answers whether a sale has to wait for that. */
function useLookup<Found>(sought: string, { pauseMs = PAUSE_MS, find, hear }: Lookup<Found>): boolean {
  const [settled, setSettled] = useState('');
  if (settled && settled !== sought) setSettled('');
  const ask = useEffectEvent(find);
  const tell = useEffectEvent(hear);
  useEffect(() => {
    if (!sought) return undefined;
    let wanted = true;
    const settle = (): void => setSettled(sought);
    const patience = setTimeout(settle, pauseMs + PATIENCE_MS);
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

type Sale = {
  visible: boolean;
  state: CheckoutState;
  bill: OpenBill;
  subtotal: number;
  dispatch: (action: CheckoutAction) => void;
};

/** Finds the very customer whose whole number is typed: a sale would be a stranger's, without GST number and dues. */
function useWhoseNumber({ visible, state, dispatch }: Sale): boolean {
  const { customer, searchMode, searchText, typedName } = state;
  const typed = visible && searchMode === 'mobile' ? valueOr(readOwnMobile(searchText), '') : '';
  const sought = isChosen(customer) && typed === lastTen(customer.mobile) ? '' : typed;
  return useLookup(sought, {
    find: () => checkCustomer(sought),
    hear(found) {
      // A name that was typed for this number outranks the one that the phone remembers.
      const isNews = found && lastTen(found.mobile) === sought && (isChosen(found) || !typedName);
      if (isNews) dispatch({ type: 'customerChosen', customer: found, isTyping: true });
    },
  });
}

/** Finds where a typed address lies that has neither pin nor pincode: nobody could say what the way there costs. */
function useTypedDoor({ visible, state, dispatch }: Sale): boolean {
  const { address, typedCharge } = state;
  const isUnknown = visible && needsAddress(state.documentType) && !placeOf(state) && typedCharge === null;
  return useLookup(isUnknown && address.trim() ? address : '', {
    pauseMs: ADDRESS_PAUSE_MS,
    find: () => geocode({ q: address.trim() }),
    hear(found) {
      if (found) dispatch({ type: 'addressFound', found: { lat: found.lat, lng: found.lng, address } });
    },
  });
}

/** Asks the back office, after every change that counts, how this order gets to its place and for how much. */
function useOrderRules({ visible, state, bill, subtotal, dispatch }: Sale): boolean {
  const { gift, customer, address } = state;
  const place = placeOf(state);
  const grams = bill.cart.reduce((sum, line) => sum + lineWeight(line), 0);
  // Without a line nobody says what the way costs: it is asked again once there is one.
  const returns = useSyncExternalStore(netStatus.onReturn, netStatus.returns);
  const question = [billKeyOf(bill), customer.id, place, subtotal, grams, gift, returns].join(' ');
  return useLookup(visible && needsAddress(state.documentType) && place ? question : '', {
    find: () => fetchOrderRules({ ...pointOf(state), pincode: pincodeIn(address), subtotal, grams, gift }),
    hear: (rules) => rules && dispatch({ type: 'rulesAnswered', rules, place }),
  });
}

/** Whether something is still being looked up without which the sale would go out wrong. */
export function useOpenQuestions(sale: Sale): boolean {
  const isPricing = useOrderRules(sale);
  const isLookingUp = useWhoseNumber(sale);
  const isFinding = useTypedDoor(sale);
  return isPricing || isLookingUp || isFinding;
}
