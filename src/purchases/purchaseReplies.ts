import { isRecord, isSet, listIn, parsed, type Row } from '../foundation/records/rows';
import { num } from '../foundation/texts/numbers';
import { UnreadableError } from '../foundation/requests/failures';
import { textOf } from '../foundation/texts/text';
import { istDate } from './purchaseDates';
import type { PurchaseBill, PurchaseBillDetail, PurchaseBillItem, PurchaseStats } from './purchaseRecords';

/** The rows of a list of purchase bills, which comes alone or beside its totals. */
export const purchaseRowsIn = (data: unknown): Row[] => listIn(data, 'purchases');

/** A purchase bill with its `items`. The back office sends its head flat, or apart as `purchase`. */
function purchaseBillIn(data: unknown): Row {
  if (!isRecord(data)) throw new UnreadableError('The back office sent no purchase bill.');
  const { purchase, ...rest } = data;
  return isRecord(purchase) ? { ...purchase, ...rest } : data;
}

/** A bill that was paid in parts keeps its note in a record, beside them. */
function notesRecordIn(notes: unknown): Row | null {
  const record = parsed(textOf(notes));
  return isRecord(record) ? record : null;
}

/** What somebody has noted on a purchase bill. */
function purchaseNoteIn(notes: unknown): string {
  const record = notesRecordIn(notes);
  return record ? textOf(record.notes) : textOf(notes).trim();
}

export const billOf = (row: Row): PurchaseBill => ({
  id: num(row.id),
  voucherNo: textOf(row.voucher_no),
  supplierId: num(row.supplier_id),
  supplierName: textOf(row.supplier_name),
  supplierBillNo: textOf(row.supplier_invoice_no),
  date: istDate(row.purchase_date),
  total: num(row.total_amount),
  paid: num(row.paid_amount),
  balance: num(row.balance_amount),
  returned: num(row.returned_amount),
  photoUrl: textOf(row.bill_image_url),
});

/** The totals of a list; some back offices name them shorter. */
export const statsOf = (row: Row): PurchaseStats => ({
  count: num(row.count),
  total: num(row.total_amount ?? row.total),
  paid: num(row.paid_amount ?? row.paid),
  balance: num(row.balance_amount ?? row.balance),
});

function packOf(row: Row): PurchaseBillItem['pack'] {
  const unit = textOf(row.pack_unit).trim();
  const [factor, qty] = [num(row.pack_factor), num(row.pack_qty)];
  if (!unit || factor <= 0 || qty <= 0) return null;
  return { unit, factor, qty, rate: num(row.pack_rate), ratePer: row.rate_per === 'base' ? 'base' : 'pack' };
}

const itemOf = (row: Row): PurchaseBillItem => ({
  id: num(row.id),
  productId: num(row.product_id),
  gradeId: num(row.quality_id),
  name: textOf(row.name || row.item_name),
  gradeName: textOf(row.quality_name),
  qty: num(row.qty ?? row.qty_kg),
  price: num(row.price ?? row.purchase_rate),
  unit: textOf(row.unit),
  gst: num(row.gst_pct ?? row.tax),
  hsn: textOf(row.hsn_code),
  discountAmount: num(row.discount_amount),
  discountPercent: num(row.discount_percent),
  total: num(row.total ?? row.subtotal),
  pack: packOf(row),
});

const textOrNull = (value: unknown): string | null => textOf(value) || null;

export function detailOf(data: unknown): PurchaseBillDetail {
  const bill = purchaseBillIn(data);
  return {
    ...billOf(bill),
    supplierMobile: textOf(bill.supplier_mobile),
    supplierCity: textOf(bill.supplier_city),
    taxMode: bill.tax_mode === 'with' ? 'with' : 'without',
    freight: num(bill.packaging_charges),
    freightGst: num(bill.packaging_gst_pct),
    discount: num(bill.discount_amount),
    paymentMode: textOf(bill.payment_mode),
    allocated: num(bill.allocated_amount),
    bankId: num(bill.bank_account_id),
    note: purchaseNoteIn(bill.notes),
    notesRecord: notesRecordIn(bill.notes),
    carried: {
      state_of_supply: textOf(bill.state_of_supply) || undefined,
      reverse_charge: isSet(bill.reverse_charge) ? 1 : 0,
      tds_amount: num(bill.tds_amount),
      terms_conditions: textOf(bill.terms_conditions),
      location_id: num(bill.location_id) || null,
      billing_name: textOrNull(bill.billing_name),
      billing_address: textOrNull(bill.billing_address),
      eway_bill: textOrNull(bill.eway_bill),
      po_number: textOrNull(bill.po_number),
      due_date: istDate(bill.due_date) || null,
    },
    items: listIn(bill, 'items').map(itemOf),
  };
}
