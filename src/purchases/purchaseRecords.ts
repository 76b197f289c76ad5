import {
  isFlagSet,
  isRecord,
  isTruthyFlag,
  optionalList,
  parseJsonField,
  recordsOrEmpty,
  requireRecord,
  type Row,
} from '../foundation/records/rows';
import { num } from '../foundation/texts/numbers';
import { UnreadableError } from '../foundation/requests/failures';
import { textOf } from '../foundation/texts/text';
import { mapInSlices, runInSlices } from '../foundation/turns/runInSlices';
import { istDate } from './purchaseDates';

/**
 * Goods are bought from suppliers and sometimes from customers, and one list contains both. Customers keep their ids
 * in that list; suppliers have their own id plus this offset.
 */
export const SUPPLIER_ID_OFFSET = 100_000;

/** Converts a supplier's id in the common list to the one in purchase bills. A customer's id stays as it is. */
export const supplierIdOfParty = (partyId: number): number =>
  partyId > SUPPLIER_ID_OFFSET ? partyId - SUPPLIER_ID_OFFSET : partyId;

/**
 * A pack in which goods were bought. `factor` is its content in the product's unit, and `ratePer` tells whether the
 * rate is for the whole pack or for one unit.
 */
export type LinePack = { unit: string; factor: number; ratePer: 'pack' | 'base' };

export type TaxMode = 'with' | 'without';

/** The purchase bills in an answer, which is the list itself or an object that also has the totals. */
export const purchaseRowsIn = (data: unknown): Row[] => optionalList(data, 'purchases');

/** A purchase bill with its `items`. Its own fields may be nested in `purchase`. */
function purchaseBillIn(data: unknown): Row {
  if (!isRecord(data)) throw new UnreadableError('The back office sent no purchase bill.');
  const { purchase, ...rest } = data;
  return isRecord(purchase) ? { ...purchase, ...rest } : data;
}

/** The notes of a bill that was paid in parts are JSON, which contains the payments and the note. */
function notesRecordIn(notes: unknown): Row | null {
  const record = parseJsonField(textOf(notes));
  return isRecord(record) ? record : null;
}

/** The note that staff have typed for a purchase bill. */
function purchaseNoteIn(notes: unknown): string {
  const record = notesRecordIn(notes);
  return record ? textOf(record.notes) : textOf(notes).trim();
}

/** A purchase bill in a list. Amounts are in rupees. */
export type PurchaseBill = ReturnType<typeof parsePurchaseBill>;
export const parsePurchaseBill = (row: Row) => ({
  id: num(row.id),
  voucherNo: textOf(row.voucher_no),
  /** Id in the list of suppliers, without `SUPPLIER_ID_OFFSET`. */
  supplierId: num(row.supplier_id),
  supplierName: textOf(row.supplier_name),
  /** The number printed on the supplier's bill. */
  supplierBillNo: textOf(row.supplier_invoice_no),
  /** A day as YYYY-MM-DD, or empty. */
  date: istDate(row.purchase_date),
  total: num(row.total_amount),
  paid: num(row.paid_amount),
  balance: num(row.balance_amount),
  returned: num(row.returned_amount),
  /** URL of the bill's photo, or the photo itself as a data URL; empty for none. */
  photoUrl: textOf(row.bill_image_url),
});

/** The totals of a list. Some back offices use shorter field names. */
export const parsePurchaseStats = (row: Row) => ({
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

export type PurchaseBillItem = ReturnType<typeof parsePurchaseBillItem>;
export const parsePurchaseBillItem = (row: Row) => ({
  id: num(row.id),
  productId: num(row.product_id),
  gradeId: num(row.quality_id),
  name: textOf(row.name || row.item_name),
  gradeName: textOf(row.quality_name),
  /** In `unit`, even if the goods were bought in packs. */
  qty: num(row.qty ?? row.qty_kg),
  /** Price per unit, or per kilogram when the unit is grams. */
  price: num(row.price ?? row.purchase_rate),
  /** Empty when the bill does not say. */
  unit: textOf(row.unit),
  gst: num(row.gst_pct ?? row.tax),
  hsn: textOf(row.hsn_code),
  discountAmount: num(row.discount_amount),
  discountPercent: num(row.discount_percent),
  total: num(row.total ?? row.subtotal),
  /** The packs in which the goods were bought; null for none. */
  pack: packOf(row),
});

export const parseTaxMode = ({ tax_mode }: Row): TaxMode => (tax_mode === 'with' ? 'with' : 'without');

const textOrNull = (value: unknown): string | null => textOf(value) || null;

/** Fields that the app neither shows nor edits. They are sent back unchanged when the bill is saved. */
export type CarriedFields = ReturnType<typeof parseCarriedFields>;
export const parseCarriedFields = (bill: Row) => ({
  state_of_supply: textOf(bill.state_of_supply) || undefined,
  reverse_charge: isFlagSet(bill.reverse_charge) ? 1 : 0,
  tds_amount: num(bill.tds_amount),
  terms_conditions: textOf(bill.terms_conditions),
  location_id: num(bill.location_id) || null,
  billing_name: textOrNull(bill.billing_name),
  billing_address: textOrNull(bill.billing_address),
  eway_bill: textOrNull(bill.eway_bill),
  po_number: textOrNull(bill.po_number),
  due_date: istDate(bill.due_date) || null,
});

export type PurchaseBillDetail = ReturnType<typeof parsePurchaseBillDetail>;
export function parsePurchaseBillDetail(data: unknown) {
  const bill = purchaseBillIn(data);
  return {
    ...parsePurchaseBill(bill),
    supplierMobile: textOf(bill.supplier_mobile),
    supplierCity: textOf(bill.supplier_city),
    /** `with` when the rates include GST. */
    taxMode: parseTaxMode(bill),
    freight: num(bill.packaging_charges),
    freightGst: num(bill.packaging_gst_pct),
    discount: num(bill.discount_amount),
    paymentMode: textOf(bill.payment_mode),
    /** The part of `paid` that was paid later. The rest was paid with the bill. */
    allocated: num(bill.allocated_amount),
    bankId: num(bill.bank_account_id),
    note: purchaseNoteIn(bill.notes),
    /** The JSON in the notes field, if there is any. It contains the note and more. */
    notesRecord: notesRecordIn(bill.notes),
    carried: parseCarriedFields(bill),
    items: optionalList(bill, 'items').map(parsePurchaseBillItem),
  };
}

/** A supplier or customer from whom goods are bought. */
export type PurchaseParty = ReturnType<typeof parsePurchaseParty>;
export const parsePurchaseParty = (row: Row) => ({
  /** Id in the common list of suppliers and customers. */
  id: num(row.id),
  name: textOf(row.name),
  mobile: textOf(row.mobile),
  city: textOf(row.city),
  gstin: textOf(row.gstin) || textOf(row.gst_no),
  state: textOf(row.state),
  /** What the shop owes, in rupees; negative when it has paid in advance. */
  balance: num(row.balance),
  isSupplier: isTruthyFlag(row.is_supplier),
});

export type PurchaseGrade = ReturnType<typeof parsePurchaseGrade>;
export const parsePurchaseGrade = (grade: Row) => ({
  id: num(grade.id),
  name: textOf(grade.name),
  /** The selling rate. */
  price: num(grade.price),
  /** In the product's unit. */
  stock: num(grade.stock),
  /** Average cost per unit, or per kilogram when the unit is grams; 0 when unknown. */
  avgCost: num(grade.avg_cost),
});

export type PurchaseProduct = ReturnType<typeof parsePurchaseProduct>;
export const parsePurchaseProduct = (row: Row) => ({
  id: num(row.id),
  name: textOf(row.name),
  unit: textOf(row.unit, 'Kg'),
  gst: num(row.gst),
  hsn: textOf(row.hsn_code),
  grades: recordsOrEmpty(row.qualities).map(parsePurchaseGrade),
});

/** The lists that are needed to enter a purchase. */
export type PurchaseInit = Awaited<ReturnType<typeof parsePurchaseInit>>;
export async function parsePurchaseInit(answer: unknown) {
  const data = requireRecord(answer);
  return {
    /** The shop's next number for a purchase bill. */
    nextNo: textOf(data.next_no),
    banks: optionalList(data, 'banks').map((bank) => ({ id: num(bank.id), name: textOf(bank.bank_name) })),
    parties: await runInSlices(mapInSlices(optionalList(data, 'suppliers'), parsePurchaseParty)),
    products: await runInSlices(mapInSlices(optionalList(data, 'products'), parsePurchaseProduct)),
  };
}

/** A pack in which a product is bought, such as a carton. `factor` is its content in the product's unit. */
export type PackUnit = ReturnType<typeof parsePackUnit>;
export const parsePackUnit = (row: Row) => ({
  productId: num(row.product_id),
  name: textOf(row.name),
  factor: num(row.factor),
});
