import { type Dispatch, useEffect } from 'react';
import type { PosBill } from '../../foundation/saleRecords';
import { fetchOrderRules } from '../../orders/orderRules';
import type { CheckoutAction, CheckoutState } from '../checkoutState';
import { needsAddress } from '../documentTypes';
import { pincodeIn } from './placeEntries';

const PAUSE_MS = 350;

type Question = {
  visible: boolean;
  state: CheckoutState;
  bill: PosBill;
  subtotal: number;
  dispatch: Dispatch<CheckoutAction>;
};

/** Asks the back office, after every change that counts, how this order gets to its place and for how much. */
export function useOrderRules({ visible, state, bill, subtotal, dispatch }: Question): void {
  const { gift, pin, seen } = state;
  const { lat, lng } = pin ?? {};
  const pincode = pincodeIn(state.address);
  const grams = bill.cart.reduce((sum, line) => sum + line.grams, 0);
  const isAsking = visible && needsAddress(state.documentType) && (pin !== null || pincode !== '');

  useEffect(() => {
    if (!isAsking) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      const rules = await fetchOrderRules({ lat, lng, pincode, subtotal, grams, gift });
      if (wanted) dispatch({ type: 'rulesLoaded', rules, wantedFor: seen });
    }, PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [isAsking, seen, lat, lng, pincode, subtotal, grams, gift, dispatch]);

  useEffect(
    () => (isAsking ? () => dispatch({ type: 'rulesLoaded', rules: null }) : undefined),
    [isAsking, dispatch],
  );
}
