import type { CarriedFields, TaxMode } from '../purchaseRecords';
import { supplyState } from '../suppliers/supplyState';
import type { EnteredBill } from './enteredBill';
import { isLinked, type PurchaseLine, toWire, typedBillAmount } from './purchaseLine';
import type { PurchaseSeed } from './purchaseSeed';
import { readDay, valueOr } from '../../foundation/texts/typedInput';

/** Request body for saving a bill. A new bill has no id. */
export type PurchaseSaveBody = Partial<CarriedFields> & {
  payment_mode: string;
  received_amount: number;
  paid_amount: number;
  bank_account_id?: number;
  split_payments?: unknown[];
  id?: number;
  /** Id in the common list of suppliers and customers. */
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
  /** Null removes the photo from a bill that had one. */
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

/**
 * The fields that are sent back unchanged. Those that depend on the supplier are reset when another one was chosen.
 */
function carriedOf({ carried, party, supplierId }: EnteredBill, seed: PurchaseSeed): Partial<CarriedFields> {
  const state = party && supplyState(party);
  if (!carried) return { tds_amount: 0, state_of_supply: state };
  if (supplierId !== seed.supplierId)
    return { ...carried, state_of_supply: state, billing_name: null, billing_address: null };
  return { ...carried, state_of_supply: carried.state_of_supply || state };
}

/** Builds the request body from the bill as it stands in the form. */
export function purchaseSaveBody(bill: EnteredBill, seed: PurchaseSeed): PurchaseSaveBody {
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
    packaging_charges: typedBillAmount(bill.freight),
    packaging_gst_pct: nonGst ? 0 : bill.freightGst,
    discount_amount: typedBillAmount(bill.discount),
    notes: notesRecord ? JSON.stringify({ ...notesRecord, notes: note }) : note,
    // Null and not undefined, because the back office would otherwise keep the removed photo.
    bill_image_url: bill.photoUrl ?? (seed.photoUrl && seed.purchaseId ? null : undefined),
  };
}

export type SupplierItemMapping = ReturnType<typeof supplierItemMappings>[number];
/**
 * The supplier's item names with the products to which staff have linked them, to be remembered for the
 * next scanned bill.
 */
export const supplierItemMappings = (lines: readonly PurchaseLine[]) =>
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
