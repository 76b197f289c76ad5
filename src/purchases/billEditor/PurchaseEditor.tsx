import { useBegunBill } from './begunBills';
import { BillForm } from './BillForm';
import type { PurchaseEditorProps } from './editorProps';

/** Enters a supplier's bill or changes one. Whatever is typed, uploaded or saved belongs to the bill's token. */
export function PurchaseEditor({ active, seed, ...page }: PurchaseEditorProps) {
  const begun = useBegunBill();
  const opened = seed ? { seed, entries: {} } : active && begun;
  return opened ? <BillForm key={opened.seed.token} opened={opened} {...page} /> : null;
}
