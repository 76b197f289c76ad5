import { useState } from 'react';
import { Keyboard } from 'react-native';
import { showInAppAlert } from '../../foundation/alerts/alertStore';
import { tellNotBooked } from '../../foundation/alerts/tellNotBooked';
import { rupees } from '../../foundation/labels';
import { useNewestWins } from '../../foundation/newestWins';
import { roundPaise } from '../../foundation/numbers';
import { NoAnswerError, UnreadableError } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import type { BillPhoto } from '../billPhoto/useBillPhoto';
import { savePurchaseBill, saveSupplierItemMapping } from '../purchasesClient';
import { mappingsOf, saveBodyOf } from './billBody';
import { duplicateOf, faultOf } from './billChecks';
import type { PurchaseEditorProps } from './editorProps';
import type { EnteredBill } from './enteredBill';
import type { PurchaseSeed } from './purchaseSeed';

function savedText({ voucherNo, totals, allocated, paidNow }: EnteredBill, savedTotal: number): string {
  const total = savedTotal || totals.total;
  const owed = roundPaise(total - allocated - paidNow);
  return `${voucherNo.trim()} saved · ${rupees(total)} · ${owed > 0 ? `${rupees(owed)} to pay` : 'paid'}`;
}

type Saving = Pick<PurchaseEditorProps, 'bills' | 'onSaved' | 'onUnanswered'> & {
  seed: PurchaseSeed;
  bill: EnteredBill;
  photo: Pick<BillPhoto, 'running' | 'arriving'>;
  onStart: () => void;
  /** A save has failed, and its form was left meanwhile. */
  onLeftUnsaved: () => void;
};

/** Books a bill, once it is complete. What is under way belongs to this bill and goes on when its form is left. */
export function useBillSave({
  seed,
  bill,
  bills,
  photo,
  onStart,
  onSaved,
  onUnanswered,
  onLeftUnsaved,
}: Saving) {
  const [saving, setSaving] = useState(false);
  /** A save that got no answer, as it was sent: the same again counts only once. */
  const [unanswered, setUnanswered] = useState('');
  const opening = useNewestWins();

  async function send(): Promise<void> {
    const isOpen = opening.ask();
    // What is typed from now on would be in no save.
    Keyboard.dismiss();
    haptics.medium();
    setSaving(true);
    onStart();
    const photoUrl = await photo.arriving();
    const body = saveBodyOf(photoUrl ? { ...bill, photoUrl } : bill, seed);
    try {
      const total = await savePurchaseBill(body);
      const learned = mappingsOf(bill.lines);
      if (learned.length) saveSupplierItemMapping(bill.supplierId, learned).catch(() => {});
      haptics.success();
      const isWithout = photo.running && !photoUrl;
      onSaved(savedText(bill, total) + (isWithout ? ' · without its photo' : ''), seed.token);
    } catch (error) {
      tellNotBooked(error, 'Not saved');
      if (error instanceof NoAnswerError || error instanceof UnreadableError) {
        setUnanswered(JSON.stringify(body));
        onUnanswered();
      }
      if (!isOpen()) onLeftUnsaved();
    }
    setSaving(false);
  }

  function save(): void {
    const fault = faultOf(bill);
    if (fault) {
      haptics.warning();
      return showInAppAlert('Check the bill', fault);
    }
    const isSentAgain = JSON.stringify(saveBodyOf(bill, seed)) === unanswered;
    const twin = isSentAgain ? undefined : duplicateOf(bill, bills, !!unanswered);
    if (!twin) return void send();
    const which = [bill.supplierName || 'This supplier', 'bill', bill.supplierBillNo]
      .filter(Boolean)
      .join(' ');
    showInAppAlert(
      'Already entered?',
      `${which} is already saved as ${twin.voucherNo} (${rupees(twin.total)}).`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Save Anyway', style: 'destructive', onPress: () => void send() },
      ],
    );
  }

  return { saving, save };
}
