import { create } from 'zustand';
import { beforeSignOut } from '../../foundation/session/session';
import type { Entries } from './enteredBill';
import type { PurchaseSeed } from './purchaseSeed';

type LeftBill = { seed: PurchaseSeed; entries: Entries };

/**
 * Bills that nobody has put away: a save has failed after its bill was left, or a notification led away from it.
 * They come back as they were typed, one after the other, when the page is in front and no other bill is open.
 */
export const useLeftBills = create<{ left: LeftBill[] }>(() => ({ left: [] }));

/** Forgets the bill of this token. */
export const forgetLeftBill = (token: string): void =>
  useLeftBills.setState(({ left }) => ({ left: left.filter(({ seed }) => seed.token !== token) }));

let leavers = 0;
beforeSignOut.add(() => {
  leavers++;
  useLeftBills.setState({ left: [] });
});

/** Keeps bills for whoever is here now. What comes after they have left is for nobody. */
export function leftBillKeeper(): (bill: LeftBill) => void {
  const before = leavers;
  return (bill) => {
    if (leavers !== before) return;
    const isSame = ({ seed }: LeftBill): boolean => seed.token === bill.seed.token;
    useLeftBills.setState(({ left }) => ({
      left: left.some(isSame) ? left.map((one) => (isSame(one) ? bill : one)) : [...left, bill],
    }));
  };
}
