import { roundPaise } from '../../foundation/texts/numbers';
import type { PurchaseInit, PurchaseParty } from '../purchaseRecords';
import { computeTotals, findGrade, isLinked, numText, type PurchaseLine, amountIn } from './purchaseLine';
import type { PurchaseSeed } from './purchaseSeed';
import type { PurchaseTotals } from './purchaseTotals';

/** What somebody has entered over a bill as it was opened. */
export type Entries = Partial<
  Pick<
    PurchaseSeed,
    | 'supplierId'
    | 'voucherNo'
    | 'supplierBillNo'
    | 'date'
    | 'nonGst'
    | 'taxMode'
    | 'lines'
    | 'freight'
    | 'discount'
    | 'payMode'
    | 'paid'
    | 'bankId'
    | 'note'
    | 'photoUrl'
    | 'photo'
  > & {
    /** All of it is paid, whatever it comes to by then. */
    paysAll: boolean;
    /** Who was chosen, in case the list has not come. */
    party: PurchaseParty;
  }
>;

/** A bill as it stands in the form. */
export type EnteredBill = PurchaseSeed & {
  paysAll: boolean;
  party: PurchaseParty | undefined;
  totals: PurchaseTotals;
  /** What is paid with the bill. */
  paidNow: number;
  /** Below 0 where more was paid than it comes to by now: the supplier keeps that in advance. */
  toPay: number;
  /** Another supplier than the bill has now, who was paid for it later. */
  paidTo: string;
  /** A booked bill's payment stays as it is until somebody changes it, also where goods go back. */
  isPaymentKept: boolean;
  unlinked: number;
};

/** Lays the entries over the bill. What nobody has entered follows the newest data, such as the next number. */
export function enteredBill(seed: PurchaseSeed, entries: Entries, init: PurchaseInit | null): EnteredBill {
  const isNew = !seed.purchaseId;
  const bill = {
    ...seed,
    // Nothing paid with a booked bill is not all of it.
    paysAll: isNew && !seed.paid,
    ...entries,
    voucherNo: entries.voucherNo ?? ((isNew && init?.nextNo) || seed.voucherNo),
  };
  const { lines, supplierId, lockedPayment, allocated, payMode, paid, paysAll } = bill;
  const totals = computeTotals(lines, { ...bill, tds: bill.carried?.tds_amount ?? 0 });
  const open = Math.max(0, roundPaise(totals.total - allocated));
  const party = init?.parties.find(({ id }) => id === supplierId) ?? entries.party;
  const typed = paysAll ? open : Math.max(0, amountIn(paid));
  const isPaymentKept =
    !isNew && [entries.payMode, entries.paid, entries.paysAll].every((one) => one === undefined);
  const most = isPaymentKept ? Infinity : open;
  const paidNow = lockedPayment?.received ?? (payMode === 'Credit' ? 0 : Math.min(typed, most));
  return {
    ...bill,
    bankId: bill.bankId || (init?.banks[0]?.id ?? 0),
    party,
    supplierName: party?.name ?? (supplierId === seed.supplierId ? seed.supplierName : ''),
    totals,
    paidNow,
    toPay: roundPaise(totals.total - allocated - paidNow),
    isPaymentKept,
    paidTo: allocated && seed.supplierId && supplierId !== seed.supplierId ? seed.supplierName : '',
    unlinked: lines.filter((line) => !isLinked(line)).length,
  };
}

/** The same lines on a bill with or without GST. */
export const withGst = (
  lines: readonly PurchaseLine[],
  nonGst: boolean,
  init: PurchaseInit | null,
): PurchaseLine[] =>
  lines.map((line) => {
    if (nonGst) return { ...line, gst: '0' };
    const usual = findGrade(init, line.productId, line.gradeId).product?.gst ?? 0;
    return amountIn(line.gst) > 0 ? line : { ...line, gst: numText(usual) || '0' };
  });

/** The grades that stand on more than one line. */
export function repeatedGrades(lines: readonly PurchaseLine[]): Set<number> {
  const ids = lines.map(({ gradeId }) => gradeId);
  return new Set(ids.filter((id, place) => id > 0 && ids.indexOf(id) !== place));
}
