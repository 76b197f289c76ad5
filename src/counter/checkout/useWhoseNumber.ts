import { useEffect, useEffectEvent, useState } from 'react';
import { checkCustomer } from '../../customers/customers';
import { lastTen } from '../../foundation/texts/mobile';
import { readOwnMobile, valueOr } from '../../foundation/texts/typed';
import { type CheckoutAction, type CheckoutState, isChosen } from './checkoutState';

/** Before that it may be the beginning of another number, as 91 98220 123 is. */
const PAUSE_MS = 350;

type Question = { visible: boolean; state: CheckoutState; dispatch: (action: CheckoutAction) => void };

/**
 * Finds the very customer whose whole number is typed. Answers whether that is still open: a sale that is saved
 * meanwhile would be a stranger's, without GST number and dues.
 */
export function useWhoseNumber({ visible, state, dispatch }: Question): boolean {
  const { customer, searchMode, searchText, typedName } = state;
  const typed = visible && searchMode === 'mobile' ? valueOr(readOwnMobile(searchText), '') : '';
  const sought = isChosen(customer) && typed === lastTen(customer.mobile) ? '' : typed;
  const [settled, setSettled] = useState('');
  if (settled && settled !== sought) setSettled('');

  const hear = useEffectEvent((found: Awaited<ReturnType<typeof checkCustomer>>) => {
    // A name that was typed for this number outranks the one that the phone remembers.
    const isNews = found && lastTen(found.mobile) === sought && (isChosen(found) || !typedName);
    if (isNews) dispatch({ type: 'customerChosen', customer: found, isTyping: true });
    setSettled(sought);
  });
  useEffect(() => {
    if (!sought) return undefined;
    let wanted = true;
    const pause = setTimeout(async () => {
      const found = await checkCustomer(sought);
      if (wanted) hear(found);
    }, PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(pause);
    };
  }, [sought]);

  return sought !== settled;
}
