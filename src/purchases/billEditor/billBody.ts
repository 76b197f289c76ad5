import type { CarriedFields, TaxMode } from '../purchaseRecords';
import { supplyState } from '../suppliers/supplyState';
import type { EnteredBill } from './enteredBill';
import { isLinked, type PurchaseLine, toWire, amountIn } from './purchaseLine';
import type { PurchaseSeed } from './purchaseSeed';
import { readDay, valueOr } from '../../foundation/texts/typed';

/** A bill as it is booked. Without an id it is a new one. */
export type PurchaseSaveBody = Partial<CarriedFields> & {
  payment_mode: string;
  received_amount: number;
  paid_amount: number;
  bank_account_id?: number;
  split_payments?: unknown[];
  id?: number;
  /** In the list of suppliers and customers. */
  supplier_id: number;
  voucher_no: string;
  supplier_invoice_no: string | null;
  date: string;
  tax_mode: TaxMode;
  items: ReturnType<typeof toWire>;
  packaging_charges: number;
  packaging_gst_pct: number;
  discount_amount: number;
  notes: string;
  /** Null takes the picture away from a bill that had one. */
  bill_image_url?: string | null;
};

type Payment = Pick<
  PurchaseSaveBody,
  'payment_mode' | 'received_amount' | 'paid_amount' | 'bank_account_id' | 'split_payments'
>;

function paymentOf({ lockedPayment, payMode, paidNow, bankId }: EnteredBill): Payment {
  const paid = { received_amount: paidNow, paid_amount: paidNow };
  if (lockedPayment) {
    const { mode, bankId: bank, split } = lockedPayment;
    return { ...paid, payment_mode: mode, bank_account_id: bank || undefined, split_payments: split };
  }
  if (payMode === 'Credit' || paidNow <= 0)
    return { payment_mode: 'Credit', received_amount: 0, paid_amount: 0 };
  return {
    ...paid,
    payment_mode: payMode,
    bank_account_id: payMode === 'Cash' ? undefined : bankId || undefined,
  };
}

/** What nobody has changed of a booked bill. The state and the names are the supplier's, and go with him. */
function carriedOf({ carried, party, supplierId }: EnteredBill, seed: PurchaseSeed): Partial<CarriedFields> {
  const state = party && supplyState(party);
  if (!carried) return { tds_amount: 0, state_of_supply: state };
  if (supplierId !== seed.supplierId)
    return { ...carried, state_of_supply: state, billing_name: null, billing_address: null };
  return { ...carried, state_of_supply: carried.state_of_supply || state };
}

/** A bill as it is booked. */
export function saveBodyOf(bill: EnteredBill, seed: PurchaseSeed): PurchaseSaveBody {
  const { nonGst, notesRecord } = bill;
  const note = bill.note.trim();
  return {
    ...carriedOf(bill, seed),
    ...paymentOf(bill),
    id: bill.purchaseId ?? undefined,
    supplier_id: bill.supplierId,
    voucher_no: bill.voucherNo.trim(),
    supplier_invoice_no: bill.supplierBillNo.trim() || null,
    date: valueOr(readDay(bill.date), ''),
    tax_mode: nonGst ? 'without' : bill.taxMode,
    items: toWire(bill.lines, nonGst),
    packaging_charges: amountIn(bill.freight),
    packaging_gst_pct: nonGst ? 0 : bill.freightGst,
    discount_amount: amountIn(bill.discount),
    notes: notesRecord ? JSON.stringify({ ...notesRecord, notes: note }) : note,
    // Left out, the back office would keep the one that was taken away.
    bill_image_url: bill.photoUrl ?? (seed.photoUrl && seed.purchaseId ? null : undefined),
  };
}

export type SupplierItemMapping = ReturnType<typeof mappingsOf>[number];
/** What the supplier calls the goods that a scanned bill was linked to, learned for the next one. */
export const mappingsOf = (lines: readonly PurchaseLine[]) =>
  lines
    .filter((line) => line.rawName && isLinked(line))
    .map(({ rawName, productId, gradeId, name, grade, unit }) => ({
      raw_name: rawName,
      product_id: productId,
      quality_id: gradeId,
      product_name: name,
      quality_name: grade,
      unit,
    }));
