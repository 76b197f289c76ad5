import { create } from 'zustand';
import { beforeSignOut } from '../../foundation/session/session';
import type { Entries } from './enteredBill';
import type { PurchaseSeed } from './purchaseSeed';

type LeftBill = { seed: PurchaseSeed; entries: Entries };

/**
 * A bill that nobody has put away: its save has failed after it was left, or a notification led away from it.
 * It comes back as it was typed when the page is in front and no other bill is open.
 */
export const useLeftBill = create<{ left: LeftBill | null }>(() => ({ left: null }));

/** Forgets the bill of this token. */
export const forgetLeftBill = (token: string): void =>
  useLeftBill.setState(({ left }) => ({ left: left?.seed.token === token ? null : left }));

let leavers = 0;
beforeSignOut.add(() => {
  leavers++;
  useLeftBill.setState({ left: null });
});

/** Keeps bills for whoever is here now. What comes after they have left is for nobody. */
export function leftBillKeeper(): (left: LeftBill) => void {
  const before = leavers;
  return (left) => {
    if (leavers === before) useLeftBill.setState({ left });
  };
}
