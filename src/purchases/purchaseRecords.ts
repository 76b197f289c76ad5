import {
  isRecord,
  isSet,
  listBeside,
  listIn,
  parsed,
  recordsIn,
  requireRecord,
  type Row,
} from '../foundation/records/rows';
import { num } from '../foundation/texts/numbers';
import { UnreadableError } from '../foundation/requests/failures';
import { textOf } from '../foundation/texts/text';
import { each, inParts } from '../foundation/turns/inParts';
import { istDate } from './purchaseDates';

/**
 * Purchases are entered for suppliers and for customers. One list holds both: a customer has its own id
 * there, a supplier the one that its book gives it and this on top.
 */
export const SUPPLIER_ID_OFFSET = 100_000;

/** The supplier that a party of that list is, by the id that purchase bills name it by. A customer has no other. */
export const supplierIdOf = (partyId: number): number =>
  partyId > SUPPLIER_ID_OFFSET ? partyId - SUPPLIER_ID_OFFSET : partyId;

/** How much a bought pack holds, and what its rate is for: the whole pack, or one unit in it. */
export type LinePack = { unit: string; factor: number; ratePer: 'pack' | 'base' };

export type TaxMode = 'with' | 'without';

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

/** A supplier's bill as lists have it. Money is in rupees. */
export type PurchaseBill = ReturnType<typeof billOf>;
export const billOf = (row: Row) => ({
  id: num(row.id),
  voucherNo: textOf(row.voucher_no),
  /** As the book of suppliers has it. */
  supplierId: num(row.supplier_id),
  supplierName: textOf(row.supplier_name),
  /** The number that the supplier has printed on it. */
  supplierBillNo: textOf(row.supplier_invoice_no),
  /** A day as YYYY-MM-DD, or empty. */
  date: istDate(row.purchase_date),
  total: num(row.total_amount),
  paid: num(row.paid_amount),
  balance: num(row.balance_amount),
  returned: num(row.returned_amount),
  /** Its picture's address, or the picture itself as a data address; empty for none. */
  photoUrl: textOf(row.bill_image_url),
});

/** The totals of a list; some back offices name them shorter. */
export const statsOf = (row: Row) => ({
  count: num(row.count),
  total: num(row.total_amount ?? row.total),
  paid: num(row.paid_amount ?? row.paid),
  balance: num(row.balance_amount ?? row.balance),
});

function packOf(row: Row): (LinePack & { qty: number; rate: number }) | null {
  const unit = textOf(row.pack_unit).trim();
  const [factor, qty] = [num(row.pack_factor), num(row.pack_qty)];
  if (!unit || factor <= 0 || qty <= 0) return null;
  return { unit, factor, qty, rate: num(row.pack_rate), ratePer: row.rate_per === 'base' ? 'base' : 'pack' };
}

export type PurchaseBillItem = ReturnType<typeof itemOf>;
export const itemOf = (row: Row) => ({
  id: num(row.id),
  productId: num(row.product_id),
  gradeId: num(row.quality_id),
  name: textOf(row.name || row.item_name),
  gradeName: textOf(row.quality_name),
  /** In its unit, whatever it was packed in. */
  qty: num(row.qty ?? row.qty_kg),
  /** For one unit; for a kilogram where the unit is grams. */
  price: num(row.price ?? row.purchase_rate),
  /** Empty where the bill does not say. */
  unit: textOf(row.unit),
  gst: num(row.gst_pct ?? row.tax),
  hsn: textOf(row.hsn_code),
  discountAmount: num(row.discount_amount),
  discountPercent: num(row.discount_percent),
  total: num(row.total ?? row.subtotal),
  /** How it was bought, where that was in packs. */
  pack: packOf(row),
});

export const taxModeOf = ({ tax_mode }: Row): TaxMode => (tax_mode === 'with' ? 'with' : 'without');

const textOrNull = (value: unknown): string | null => textOf(value) || null;

/** What the phone neither shows nor changes of a bill, and sends back with it, in the back office's words. */
export type CarriedFields = ReturnType<typeof carriedOf>;
export const carriedOf = (bill: Row) => ({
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
});

export type PurchaseBillDetail = ReturnType<typeof detailOf>;
export function detailOf(data: unknown) {
  const bill = purchaseBillIn(data);
  return {
    ...billOf(bill),
    supplierMobile: textOf(bill.supplier_mobile),
    supplierCity: textOf(bill.supplier_city),
    /** Whether its rates include GST. */
    taxMode: taxModeOf(bill),
    freight: num(bill.packaging_charges),
    freightGst: num(bill.packaging_gst_pct),
    discount: num(bill.discount_amount),
    paymentMode: textOf(bill.payment_mode),
    /** What was paid later and set against it; the rest of `paid` was paid with the bill. */
    allocated: num(bill.allocated_amount),
    bankId: num(bill.bank_account_id),
    note: purchaseNoteIn(bill.notes),
    /** Where the note lies in a record with more in it, that record. */
    notesRecord: notesRecordIn(bill.notes),
    carried: carriedOf(bill),
    items: listIn(bill, 'items').map(itemOf),
  };
}

/** Whoever goods are bought from. */
export type PurchaseParty = ReturnType<typeof partyOf>;
export const partyOf = (row: Row) => ({
  /** In the list of suppliers and customers. */
  id: num(row.id),
  name: textOf(row.name),
  mobile: textOf(row.mobile),
  city: textOf(row.city),
  gstin: textOf(row.gstin) || textOf(row.gst_no),
  state: textOf(row.state),
  /** What the shop owes them in rupees; below 0 it has paid in advance. */
  balance: num(row.balance),
  isSupplier: isSet(row.is_supplier),
});

export type PurchaseGrade = ReturnType<typeof gradeOf>;
export const gradeOf = (grade: Row) => ({
  id: num(grade.id),
  name: textOf(grade.name),
  /** What it sells for. */
  price: num(grade.price),
  /** In the product's unit. */
  stock: num(grade.stock),
  /** What one unit has cost on average (a kilogram, where the unit is grams); 0 where nobody knows. */
  avgCost: num(grade.avg_cost),
});

export type PurchaseProduct = ReturnType<typeof productOf>;
export const productOf = (row: Row) => ({
  id: num(row.id),
  name: textOf(row.name),
  unit: textOf(row.unit, 'Kg'),
  gst: num(row.gst),
  hsn: textOf(row.hsn_code),
  grades: recordsIn(row.qualities).map(gradeOf),
});

/** What a purchase is entered against. */
export type PurchaseInit = Awaited<ReturnType<typeof initOf>>;
export async function initOf(answer: unknown) {
  const data = requireRecord(answer);
  return {
    /** The next number of the shop's own. */
    nextNo: textOf(data.next_no),
    banks: listBeside(data, 'banks').map((bank) => ({ id: num(bank.id), name: textOf(bank.bank_name) })),
    parties: await inParts(each(listIn(data, 'suppliers'), partyOf)),
    products: await inParts(each(listIn(data, 'products'), productOf)),
  };
}

/** What a product is bought in, such as a carton, and how many of its units one holds. */
export type PackUnit = ReturnType<typeof packUnitOf>;
export const packUnitOf = (row: Row) => ({
  productId: num(row.product_id),
  name: textOf(row.name),
  factor: num(row.factor),
});
