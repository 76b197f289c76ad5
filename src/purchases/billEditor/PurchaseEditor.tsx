import { useState } from 'react';
import { BillForm } from './BillForm';
import type { PurchaseEditorProps } from './editorProps';
import { forgetLeftBill, leftBillKeeper, useLeftBills } from './leftBill';

/** Enters a supplier's bill or changes one. Whatever is typed, uploaded or saved belongs to the bill's token. */
export function PurchaseEditor({ active, seed, onClose, onSaved, ...page }: PurchaseEditorProps) {
  const [left] = useLeftBills().left;
  const [keep] = useState(leftBillKeeper);
  const shown = seed ?? (active ? left?.seed : undefined);
  if (!shown) return null;
  return (
    <BillForm
      key={shown.token}
      seed={shown}
      firstEntries={seed ? {} : left!.entries}
      onClose={() => {
        forgetLeftBill(shown.token);
        if (seed) onClose();
      }}
      onSaved={(message, token) => {
        forgetLeftBill(token);
        onSaved(message, token);
      }}
      onLeft={(entries) => keep({ seed: shown, entries })}
      {...page}
    />
  );
}
