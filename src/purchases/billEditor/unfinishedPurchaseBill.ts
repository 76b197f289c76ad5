import { matchesExample, pickMatchingFields } from '../../foundation/records/matchesExample';
import { changeDraftsOfAllUsers, getStoredDraft, saveDraft, useDraft } from '../../foundation/storage/drafts';
import type { PurchaseBillEntries } from './enteredBill';
import { blankSeed, type PurchaseSeed } from './purchaseSeed';

/** A bill as it was opened, and what was entered since. */
export type UnfinishedPurchaseBill = { seed: PurchaseSeed; entries: PurchaseBillEntries };

/**
 * Storage key of the bill that is neither saved nor discarded. It opens again when the page is visible, for example
 * after a notification led to another page, or after a restart of the app.
 */
const BEGUN_BILL = 'supplier bill';
const BLANK = blankSeed(null);

/** A stored bill with defaults for missing fields, or undefined when it cannot be read. */
const billIn = (kept: UnfinishedPurchaseBill | undefined): UnfinishedPurchaseBill | undefined =>
  matchesExample(kept, { seed: {}, entries: {} }) && matchesExample(kept.seed, { token: '' })
    ? {
        seed: { ...BLANK, ...pickMatchingFields(kept.seed, BLANK) },
        entries: pickMatchingFields(kept.entries, BLANK),
      }
    : undefined;

export const unfinishedPurchaseBill = (): UnfinishedPurchaseBill | undefined =>
  billIn(getStoredDraft(BEGUN_BILL));
export const useUnfinishedPurchaseBill = (): UnfinishedPurchaseBill | undefined =>
  billIn(useDraft(BEGUN_BILL));

/** Stores the bill for longer than a day, because staff may go on entering it on another day. */
export const storeUnfinishedPurchaseBill = (bill: UnfinishedPurchaseBill): void =>
  saveDraft(BEGUN_BILL, bill, { lasts: true });

/**
 * Deletes the stored bill after it was saved or discarded. Searches the drafts of all users, because another
 * staff member may have signed in during the save.
 */
export const deleteUnfinishedPurchaseBill = (token: string): void =>
  changeDraftsOfAllUsers<UnfinishedPurchaseBill>(BEGUN_BILL, (bill) =>
    billIn(bill)?.seed.token === token ? undefined : bill,
  );
