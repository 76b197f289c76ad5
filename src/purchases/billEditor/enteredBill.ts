import { roundPaise } from '../../foundation/texts/numbers';
import type { PurchaseInit, PurchaseParty } from '../purchaseRecords';
import {
  computeTotals,
  findGrade,
  isLinked,
  numText,
  type PurchaseLine,
  typedBillAmount,
} from './purchaseLine';
import type { PurchaseSeed } from './purchaseSeed';
import type { PurchaseTotals } from './purchaseTotals';

/** The fields that were changed since the bill was opened. */
export type PurchaseBillEntries = Partial<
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
    /** Whether the whole bill is paid, even if its total still changes. */
    paysAll: boolean;
    /** The chosen supplier, in case the list of parties is not loaded. */
    party: PurchaseParty;
  }
>;

/** A bill as it stands in the form. */
export type EnteredBill = PurchaseSeed & {
  paysAll: boolean;
  party: PurchaseParty | undefined;
  totals: PurchaseTotals;
  /** The part of the total that later payments and returned goods have settled. */
  settled: number;
  /** The amount that is paid with the bill. */
  paidNow: number;
  /** Negative when more was paid than the current total. The supplier keeps the difference as an advance. */
  toPay: number;
  /** Name of the previous supplier, if the supplier was changed although the bill has later payments. Or empty. */
  paidFormerSupplier: string;
  /**
   * Whether this is a saved bill whose payment was not edited. The payment then stays, even if it is more
   * than the new total.
   */
  isPaymentKept: boolean;
  unlinked: number;
};

/** Merges the entries into the bill. The number of a new bill comes from the latest lists until it is edited. */
export function mergePurchaseBillEntries(
  seed: PurchaseSeed,
  entries: PurchaseBillEntries,
  init: PurchaseInit | null,
): EnteredBill {
  const isNew = !seed.purchaseId;
  const bill = {
    ...seed,
    // A new bill without a payment is suggested as paid in full, a saved one is not.
    paysAll: isNew && !seed.paid,
    ...entries,
    voucherNo: entries.voucherNo ?? ((isNew && init?.nextNo) || seed.voucherNo),
  };
  const { lines, supplierId, lockedPayment, allocated, returned, payMode, paid, paysAll } = bill;
  const totals = computeTotals(lines, { ...bill, tds: bill.carried?.tds_amount ?? 0 });
  const settled = roundPaise(allocated + returned);
  const open = Math.max(0, roundPaise(totals.total - settled));
  const party = init?.parties.find(({ id }) => id === supplierId) ?? entries.party;
  const typed = paysAll ? open : Math.max(0, typedBillAmount(paid));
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
    settled,
    toPay: roundPaise(totals.total - settled - paidNow),
    isPaymentKept,
    paidFormerSupplier:
      allocated && seed.supplierId && supplierId !== seed.supplierId ? seed.supplierName : '',
    unlinked: lines.filter((line) => !isLinked(line)).length,
  };
}

/** The lines after the bill was switched between GST and non-GST. */
export const linesForBillKind = (
  lines: readonly PurchaseLine[],
  nonGst: boolean,
  init: PurchaseInit | null,
): PurchaseLine[] =>
  lines.map((line) => {
    if (nonGst) return { ...line, gst: '0' };
    const usual = findGrade(init, line.productId, line.gradeId).product?.gst ?? 0;
    return typedBillAmount(line.gst) > 0 ? line : { ...line, gst: numText(usual) || '0' };
  });

/** Ids of the grades that are on more than one line. */
export function repeatedGradeIds(lines: readonly PurchaseLine[]): Set<number> {
  const ids = lines.map(({ gradeId }) => gradeId);
  return new Set(ids.filter((id, place) => id > 0 && ids.indexOf(id) !== place));
}
