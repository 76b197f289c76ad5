import type { CatalogGrade, CatalogProduct } from './catalogRecords';
import type { Customer } from './customerRecords';
import type { Id } from './ids';

/**
 * The records of a sale. The counter creates them, the phone keeps them until they are sent, and every page
 * that shows money reads them. Weights are in grams and money in rupees.
 */

/**
 * One line of an open bill: `qty` packs, pieces, or loose portions of the same weight. `grams` and `amount`
 * are totals of the line. For a product sold by the piece, `grams` is the number of units × 1000 and
 * `rate_per_kg` the rate per unit, so that the same formulas work for both.
 */
export type CartLine = {
  line_id: string;
  product_id: Id;
  product_name: string;
  hindi_name?: string;
  emoji?: string;
  unit: string;
  is_weight: boolean;
  /** The weight of one unit, from the product. */
  unit_grams?: number;
  quality_id: Id;
  quality_name: string;
  pack_id: Id | null;
  /** The pack's label. If the line has several packs, their number comes first, as in "3×Box". */
  pack_label: string | null;
  /** The weight of one pack in grams. */
  pack_weight?: number;
  grams: number;
  qty: number;
  rate_per_kg: number;
  /** A rate that the salesman entered. In the lines of a mix box it is only a flag and always 1. */
  rate_override?: number;
  amount: number;
  image_url?: string | null;
  /** The same for all lines of one mix box. */
  mix_id?: string;
  mix_name?: string;
  mix_box_count?: number;
  mix_piece_count?: number;
};

/** One sweet that can go into a mix box: one grade of one product, sold by the piece. */
export type MixOption = {
  key: string;
  product: CatalogProduct;
  quality: CatalogGrade;
  kind: 'sugar' | 'chikki' | 'no_sugar';
  name: string;
  pieceGrams: number;
  piecePrice: number;
};

/** A sweet in a mix box, and how many pieces of it are in one box. */
export type MixPick = { option: MixOption; pcs: number };

/** What was read from a paper order slip. It prefills the checkout of the bill that it was loaded into. */
export type OrderDraft = {
  mobile: string;
  name: string;
  orderType: 'delivery' | 'pickup';
  address: string;
  date: string;
  /** The date as written on the slip, to compare with `date`. */
  dateWords?: string;
  time: string;
  reminderDays?: number;
  advance: number;
  advanceMode: 'Cash' | 'UPI';
  notes: string;
  slipPhotoUrl: string;
  unmatched: string[];
  duplicateOrderId?: Id;
};

/** One open bill of the counter. */
export type PosBill = {
  id: string;
  /** The number of the bill's tab at the counter, not the back office's bill number. */
  billNo: string;
  created_at: string;
  cart: CartLine[];
  customer: Customer;
  discount: number;
  discount_type: 'amount' | 'percent';
  packaging_charge: number;
  order_draft?: OrderDraft;
};

/** A finished counter bill on its way to the back office. */
export type BillSaveInput = {
  cart: CartLine[];
  /** Id in the back office, because the customer's mobile may have changed by the time the bill is sent. */
  customerId?: number;
  customerMobile?: string;
  customerName?: string;
  deliveryAddress?: string;
  payCash: number;
  payUpi: number;
  payCredit: number;
  subtotal: number;
  billDiscount: number;
  packaging?: number;
  totalAmount: number;
  notes?: string;
  gstin?: string;
  gstType: string;
  docType: string;
  bankAccountId?: number;
  prevDuePaid?: number;
  prevDueMode?: string;
  prevDueUpi?: number;
  editBillId?: number;
  /** Idempotency key: the same for every attempt to send the bill, so that it is booked only once. */
  clientRef?: string;
};

/** A counter bill that waits on the phone until the back office has booked it. */
export type OfflineBill = BillSaveInput & {
  tempId: number;
  tempBillNo: string;
  createdAt: string;
};

/** What happens to the money that was paid in addition to the bill. */
export type Surplus = {
  /** Pays what the customer owed from before. */
  dues: number;
  /** Kept for the customer's next bill. */
  advance: number;
  /** Given back in cash. */
  change: number;
};

/** How a sale is paid. "cod" means when the goods are handed over. */
export type PaymentMethod = 'cod' | 'cash' | 'upi' | 'split' | 'udhaar';

/** The outcome of a checkout, as the success card shows it. */
export type SaleResult = {
  bill_id: string;
  bill_no: string;
  customer_name: string;
  customer_mobile: string;
  items_count: number;
  total_amount: number;
  previous_due: number;
  total_collected: number;
  surplus: Surplus;
  new_balance: number;
  payment_method: PaymentMethod;
  doc_type: string;
  printed: boolean;
  offline: boolean;
  is_order?: boolean;
  tracking_url?: string;
  order_note?: string;
};
