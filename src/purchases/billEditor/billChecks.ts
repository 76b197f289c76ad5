import { rupees } from '../../foundation/texts/amounts';
import { roundPaise, strictNumber, typedNumber, typedQuantity } from '../../foundation/texts/numbers';
import { plain } from '../../foundation/texts/text';
import { isDay } from '../../foundation/texts/time';
import { todayIST } from '../purchaseDates';
import { type PurchaseBill, supplierIdOf } from '../purchaseRecords';
import type { EnteredBill } from './enteredBill';
import { numText, type PurchaseLine } from './purchaseLine';

const lacksFigures = ({ qty, rate }: PurchaseLine): boolean =>
  !(typedQuantity(qty) > 0 && typedNumber(rate) > 0);

/** What keeps a bill from being saved; empty when nothing does. */
export function faultOf(bill: EnteredBill): string {
  const { lines, unlinked, date, payMode, paid, totals, allocated } = bill;
  if (!bill.supplierId) return 'Pick the supplier.';
  if (!bill.voucherNo.trim()) return 'Bill number is empty.';
  if (!isDay(date)) return 'Date must look like 2026-10-10.';
  if (date > todayIST()) return 'The bill date is in the future.';
  if (!lines.length) return 'Add at least one item.';
  if (unlinked)
    return `${unlinked} ${unlinked === 1 ? 'item is' : 'items are'} not linked to a product yet — tap a suggestion, Search, or New Product.`;
  const lacking = lines.findIndex(lacksFigures);
  if (lacking >= 0) return `Item ${lacking + 1} (${lines[lacking]!.name}) needs a quantity and a rate.`;
  const isPaymentTyped = !bill.lockedPayment && payMode !== 'Credit' && !bill.paysAll;
  const amounts = {
    ...Object.fromEntries(lines.map(({ rate }, place) => [`Rate of item ${place + 1}`, rate])),
    Freight: bill.freight,
    Discount: bill.discount,
    ...(isPaymentTyped && { Paid: paid }),
  };
  for (const [what, text] of Object.entries(amounts))
    if (strictNumber(text) === null) return `${what} “${text}” is not an amount.`;
  const open = totals.total - allocated;
  if (isPaymentTyped && typedNumber(paid) > open + 0.5)
    return `Paid ${rupees(typedNumber(paid))} is more than ${allocated ? 'what is left of the bill,' : 'the bill'} ${rupees(open)}.`;
  return '';
}

/**
 * The bill of the same supplier that a new one seems to repeat: it has the number that the supplier has
 * printed on it or, where an earlier try to save got no answer, the shop's own number.
 */
export function duplicateOf(
  { purchaseId, supplierId, supplierBillNo, voucherNo, supplierName }: EnteredBill,
  bills: readonly PurchaseBill[],
  wasUnanswered: boolean,
): PurchaseBill | undefined {
  if (purchaseId) return undefined;
  const printed = plain(supplierBillNo);
  return bills.find(
    (bill) =>
      (bill.supplierId === supplierIdOf(supplierId) ||
        (!!supplierName && bill.supplierName === supplierName)) &&
      ((printed && plain(bill.supplierBillNo) === printed) ||
        (wasUnanswered && plain(bill.voucherNo) === plain(voucherNo))),
  );
}

/** What the supplier's printed total says of a scanned bill. */
export type PrintedCheck = {
  text: string;
  matches: boolean;
  /** Makes up for the difference; null where there is none to speak of. */
  remedy: { text: string; entries: Pick<Partial<EnteredBill>, 'freight' | 'discount'> } | null;
};

export function printedCheck({ printedTotal, totals, freight, discount }: EnteredBill): PrintedCheck | null {
  if (!printedTotal) return null;
  const difference = roundPaise(printedTotal - totals.total);
  const size = Math.abs(difference);
  const sums = `Bill says ${rupees(printedTotal)} · here ${rupees(totals.total)}`;
  if (size <= 1) return { text: `${sums} · matches`, matches: true, remedy: null };
  const more = (text: string): string => numText(typedNumber(text) + size, 2);
  return {
    text: `${sums} · difference ${rupees(size)}`,
    matches: false,
    remedy:
      difference > 0
        ? { text: `Add ${rupees(size)} as Freight`, entries: { freight: more(freight) } }
        : { text: `Add ${rupees(size)} as Discount`, entries: { discount: more(discount) } },
  };
}
