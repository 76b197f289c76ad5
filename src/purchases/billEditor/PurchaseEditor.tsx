import { useUnfinishedPurchaseBill } from './unfinishedPurchaseBill';
import { BillForm } from './BillForm';
import type { PurchaseBill, PurchaseInit } from '../purchaseRecords';
import type { PurchaseSeed } from './purchaseSeed';

/** The props that the purchases page gives to the bill's form. */
export type PurchaseEditorProps = {
  /** Whether the page is the visible one. */
  active: boolean;
  /** The bill to open; null for none. Each new token starts a new form. */
  seed: PurchaseSeed | null;
  init: PurchaseInit | null;
  /** The known bills, to detect one that is entered twice. */
  bills: readonly PurchaseBill[];
  /** Called when a supplier or product was added, to change the page's current lists. */
  onInitChange: (change: (init: PurchaseInit | null) => PurchaseInit | null) => void;
  /** Called to load missing lists again. */
  onInitWanted: () => void;
  onClose: () => void;
  /** Called when the bill with this token was saved. Another bill may be open by then. */
  onSaved: (message: string, token: string) => void;
  /** Called when a save got no answer. The bill may have been saved, so the list has to be reloaded. */
  onUnanswered: () => void;
};

/** Opens the form for `seed` or, while the page is visible, for an unfinished bill. */
export function PurchaseEditor({ active, seed, ...page }: PurchaseEditorProps) {
  const begun = useUnfinishedPurchaseBill();
  const opened = seed ? { seed, entries: {} } : active && begun;
  return opened ? <BillForm key={opened.seed.token} opened={opened} {...page} /> : null;
}
