import { type Row, rowsIn } from '../foundation/rows';
import { num } from '../foundation/numbers';
import { jsonRequest } from '../foundation/requests/transport';
import { textOf, textsOf } from '../foundation/text';
import { purchaseBillIn, purchaseNoteIn } from '../purchases/purchaseReplies';

export type PurchaseInvoiceItem = {
  id: number;
  name: string;
  qualityName: string;
  qty: number;
  unit: string;
  rate: number;
  total: number;
};

/** What a supplier has billed the shop for one delivery, in rupees. */
export type PurchaseInvoice = {
  voucherNo: string;
  supplierName: string;
  supplierMobile: string;
  supplierCity: string;
  /** Days as YYYY-MM-DD, or empty. */
  purchaseDate: string;
  dueDate: string;
  totalAmount: number;
  paidAmount: number;
  balanceAmount: number;
  paymentMode: string;
  notes: string;
  items: PurchaseInvoiceItem[];
};

const itemOf = (row: Row): PurchaseInvoiceItem => ({
  id: num(row.id),
  name: textOf(row.name) || textOf(row.item_name, 'Item'),
  qualityName: textOf(row.quality_name),
  qty: num(row.qty ?? row.qty_kg, 1),
  unit: textOf(row.unit, 'kg'),
  rate: num(row.price ?? row.purchase_rate),
  total: num(row.total ?? row.subtotal),
});

export async function getPurchaseBill(id: number): Promise<PurchaseInvoice> {
  const bill = purchaseBillIn((await jsonRequest(`/purchases/bill/${id}`)).data);
  const texts = textsOf(bill, 'supplier_mobile', 'supplier_city');
  return {
    voucherNo: textOf(bill.voucher_no, `PUR-${id}`),
    supplierName: textOf(bill.supplier_name, 'Supplier'),
    supplierMobile: texts.supplier_mobile,
    supplierCity: texts.supplier_city,
    purchaseDate: textOf(bill.purchase_date).slice(0, 10),
    dueDate: textOf(bill.due_date).slice(0, 10),
    totalAmount: num(bill.total_amount),
    paidAmount: num(bill.paid_amount),
    balanceAmount: num(bill.balance_amount),
    paymentMode: textOf(bill.payment_mode, 'Credit'),
    notes: purchaseNoteIn(bill.notes),
    items: rowsIn(bill.items).map(itemOf),
  };
}
