import { BillForm } from './BillForm';
import type { PurchaseEditorProps } from './editorProps';
import { keepLeftBill, useLeftBill } from './leftBill';

/** Enters a supplier's bill or changes one. Whatever is typed, uploaded or saved belongs to the bill's token. */
export function PurchaseEditor({ active, seed, onClose, onSaved, ...page }: PurchaseEditorProps) {
  const { left } = useLeftBill();
  const shown = seed ?? (active ? left?.seed : null);
  if (!shown) return null;
  return (
    <BillForm
      key={shown.token}
      seed={shown}
      firstEntries={seed ? {} : left!.entries}
      onClose={seed ? onClose : () => keepLeftBill(null)}
      onSaved={(message, token) => {
        if (token === left?.seed.token) keepLeftBill(null);
        onSaved(message, token);
      }}
      onLeftUnsaved={(entries) => keepLeftBill({ seed: shown, entries })}
      {...page}
    />
  );
}
