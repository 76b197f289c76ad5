import { create } from 'zustand';
import { beforeSignOut } from '../foundation/session/session';
import type { Entries } from './enteredBill';
import type { PurchaseSeed } from './purchaseSeed';

type LeftBill = { seed: PurchaseSeed; entries: Entries };

/**
 * A bill that somebody left while it was being saved, and that was not booked. It comes back as it was typed
 * when the page is in front and no other bill is open.
 */
export const useLeftBill = create<{ left: LeftBill | null }>(() => ({ left: null }));

export const keepLeftBill = (left: LeftBill | null): void => useLeftBill.setState({ left });
beforeSignOut.add(() => keepLeftBill(null));
