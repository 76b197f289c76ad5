import type { scannedBillOf, scannedItemOf } from './billPhoto/scanReplies';
import type {
  billOf,
  carriedOf,
  detailOf,
  gradeOf,
  itemOf,
  partyOf,
  productOf,
  statsOf,
} from './purchaseReplies';

/**
 * Purchases are entered for suppliers and for customers. One list holds both: a customer has its own id
 * there, a supplier the one that its book gives it and this on top.
 */
export const SUPPLIER_ID_OFFSET = 100_000;

/** The supplier that a party of that list is, by the id that purchase bills name it by. A customer has no other. */
export const supplierIdOf = (partyId: number): number =>
  partyId > SUPPLIER_ID_OFFSET ? partyId - SUPPLIER_ID_OFFSET : partyId;

/** Whoever goods are bought from. */
export type PurchaseParty = ReturnType<typeof partyOf>;

export type PurchaseGrade = ReturnType<typeof gradeOf>;

export type PurchaseProduct = ReturnType<typeof productOf>;

/** What a purchase is entered against. */
export type PurchaseInit = {
  /** The next number of the shop's own. */
  nextNo: string;
  banks: { id: number; name: string }[];
  parties: PurchaseParty[];
  products: PurchaseProduct[];
};

/** What a product is bought in, such as a carton, and how many of its units one holds. */
export type PackUnit = { productId: number; name: string; factor: number };

/** A supplier's bill as lists have it. Money is in rupees. */
export type PurchaseBill = ReturnType<typeof billOf>;

export type PurchaseStats = ReturnType<typeof statsOf>;

export type PurchaseList = { bills: PurchaseBill[]; stats: PurchaseStats };

/** How much a bought pack holds, and what its rate is for: the whole pack, or one unit in it. */
export type LinePack = { unit: string; factor: number; ratePer: 'pack' | 'base' };

export type PurchaseBillItem = ReturnType<typeof itemOf>;

/** What the phone neither shows nor changes of a bill, and sends back with it, in the back office's words. */
export type CarriedFields = ReturnType<typeof carriedOf>;

export type PurchaseBillDetail = ReturnType<typeof detailOf>;

export type TaxMode = 'with' | 'without';

/** A grade that the reader of a bill thinks a line may mean. */
export type ScanCandidate = { productId: number; gradeId: number; score: number };

export type ScannedBillItem = ReturnType<typeof scannedItemOf>;

/** What was read from the picture of a bill. */
export type ScannedBill = ReturnType<typeof scannedBillOf>;

/** The back office's reading of a picture: how far it is, and how it ended. */
export type ScanJob = {
  id: string;
  status: 'running' | 'completed' | 'failed';
  /** Of a hundred. */
  progress: number;
  step: string;
  result: ScannedBill | null;
  error: string;
};

/** What a supplier calls a grade, learned for the next bill. */
export type SupplierItemMapping = {
  raw_name: string;
  product_id: number;
  quality_id: number;
  product_name: string;
  quality_name: string;
  unit: string;
};

export type GstinCheck = {
  tradeName: string;
  legalName: string;
  status: string;
  city: string;
  address: string;
};

export type NewSupplier = { name: string; mobile: string; city: string; gst_no: string; address: string };

/** A line as it is booked: quantity and price for the unit, and how it was packed. */
export type PurchaseWireItem = {
  quality_id: number;
  product_id: number;
  name: string;
  qty: number;
  price: number;
  unit: string;
  gst_pct: number;
  hsn_code?: string;
  discount_percent: number;
  discount_amount: number;
  pack_unit?: string;
  pack_factor?: number;
  pack_qty?: number;
  pack_rate?: number;
  rate_per?: 'pack' | 'base';
};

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
  items: PurchaseWireItem[];
  packaging_charges: number;
  packaging_gst_pct: number;
  discount_amount: number;
  notes: string;
  /** Null takes the picture away from a bill that had one. */
  bill_image_url?: string | null;
};
