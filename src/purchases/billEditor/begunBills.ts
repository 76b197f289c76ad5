import { isLike, partLike } from '../../foundation/records/isLike';
import {
  changeEverybodys,
  keepUnfinished,
  unfinishedOf,
  useUnfinished,
} from '../../foundation/storage/unfinished';
import { randomText } from '../../foundation/texts/reference';
import type { Entries } from './enteredBill';
import { blankSeed, type PurchaseSeed } from './purchaseSeed';

/** A bill as it was opened, and what somebody has entered over it. */
export type BegunBill = {
  seed: PurchaseSeed;
  entries: Entries;
  /** The run of the app in which it was left while it was being saved: it comes back if that fails, or the app ends. */
  savedIn?: string;
};

/**
 * Bills that are neither booked nor put away. When the page is in front and no other bill is open they come back as
 * they were typed, one after the other: a notification led away from them, a save has failed, or the app was ended.
 */
const BEGUN_BILLS = 'supplier bills';
const RUN = randomText(8);
const BLANK = blankSeed(null);

const isBill = (kept: unknown): boolean =>
  isLike(kept, { seed: {}, entries: {} }) && isLike(kept.seed, { token: '' });

/** What can be read of them. */
const billsIn = (kept: BegunBill[] = []): BegunBill[] =>
  kept.filter(isBill).map(({ seed, entries, ...bill }) => ({
    ...bill,
    seed: { ...BLANK, ...partLike(seed, BLANK) },
    entries: partLike(entries, BLANK),
  }));

export const begunBills = (): BegunBill[] => billsIn(unfinishedOf(BEGUN_BILLS));

/** The one to go on with. */
export const useBegunBill = (): BegunBill | undefined =>
  billsIn(useUnfinished(BEGUN_BILLS)).find(({ savedIn }) => savedIn !== RUN);

export function keepBill(bill: BegunBill): void {
  const bills = begunBills();
  const isSame = ({ seed }: BegunBill): boolean => seed.token === bill.seed.token;
  const kept = bills.some(isSame) ? bills.map((one) => (isSame(one) ? bill : one)) : [...bills, bill];
  // The paper waits as well, until tomorrow and longer.
  keepUnfinished(BEGUN_BILLS, kept, { lasts: true });
}

/** By the end of a save somebody else may be here. */
function alter(token: string, change: (bill: BegunBill) => BegunBill[]): void {
  changeEverybodys<BegunBill[]>(BEGUN_BILLS, (bills) => {
    const next = billsIn(bills).flatMap((bill) => (bill.seed.token === token ? change(bill) : [bill]));
    return next.length ? next : undefined;
  });
}

/** It is booked, or somebody has put it away. */
export const forgetBill = (token: string): void => alter(token, () => []);
/** Its form is left, and its save goes on. */
export const leaveToSave = (token: string): void => alter(token, (bill) => [{ ...bill, savedIn: RUN }]);
export const bringBack = (token: string): void => alter(token, (bill) => [{ ...bill, savedIn: '' }]);
