import type { Row } from '../foundation/records/rows';

/**
 * Purchases are entered for suppliers and for customers. One list holds both: a customer has its own id
 * there, a supplier the one that its book gives it and this on top.
 */
export const SUPPLIER_ID_OFFSET = 100_000;

/** The supplier that a party of that list is, by the id that purchase bills name it by. A customer has no other. */
export const supplierIdOf = (partyId: number): number =>
  partyId > SUPPLIER_ID_OFFSET ? partyId - SUPPLIER_ID_OFFSET : partyId;

/** Whoever goods are bought from. */
export type PurchaseParty = {
  /** In the list of suppliers and customers. */
  id: number;
  name: string;
  mobile: string;
  city: string;
  gstin: string;
  state: string;
  /** What the shop owes them in rupees; below 0 it has paid in advance. */
  balance: number;
  isSupplier: boolean;
};

export type PurchaseGrade = {
  id: number;
  name: string;
  /** What it sells for. */
  price: number;
  /** In the product's unit. */
  stock: number;
  /** What one unit has cost on average (a kilogram, where the unit is grams); 0 where nobody knows. */
  avgCost: number;
};

export type PurchaseProduct = {
  id: number;
  name: string;
  unit: string;
  gst: number;
  hsn: string;
  grades: PurchaseGrade[];
};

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
export type PurchaseBill = {
  id: number;
  voucherNo: string;
  /** As the book of suppliers has it. */
  supplierId: number;
  supplierName: string;
  /** The number that the supplier has printed on it. */
  supplierBillNo: string;
  /** A day as YYYY-MM-DD, or empty. */
  date: string;
  total: number;
  paid: number;
  balance: number;
  returned: number;
  /** Its picture's address, or the picture itself as a data address; empty for none. */
  photoUrl: string;
};

export type PurchaseStats = { count: number; total: number; paid: number; balance: number };

export type PurchaseList = { bills: PurchaseBill[]; stats: PurchaseStats };

/** How much a bought pack holds, and what its rate is for: the whole pack, or one unit in it. */
export type LinePack = { unit: string; factor: number; ratePer: 'pack' | 'base' };

export type PurchaseBillItem = {
  id: number;
  productId: number;
  gradeId: number;
  name: string;
  gradeName: string;
  /** In its unit, whatever it was packed in. */
  qty: number;
  /** For one unit; for a kilogram where the unit is grams. */
  price: number;
  /** Empty where the bill does not say. */
  unit: string;
  gst: number;
  hsn: string;
  discountAmount: number;
  discountPercent: number;
  total: number;
  /** How it was bought, where that was in packs. */
  pack: (LinePack & { qty: number; rate: number }) | null;
};

/** What the phone neither shows nor changes of a bill, and sends back with it, in the back office's words. */
export type CarriedFields = {
  state_of_supply?: string;
  reverse_charge: 0 | 1;
  tds_amount: number;
  terms_conditions: string;
  location_id: number | null;
  billing_name: string | null;
  billing_address: string | null;
  eway_bill: string | null;
  po_number: string | null;
  due_date: string | null;
};

export type PurchaseBillDetail = PurchaseBill & {
  supplierMobile: string;
  supplierCity: string;
  /** Whether its rates include GST. */
  taxMode: TaxMode;
  freight: number;
  freightGst: number;
  discount: number;
  paymentMode: string;
  /** What was paid later and set against it; the rest of `paid` was paid with the bill. */
  allocated: number;
  bankId: number;
  note: string;
  /** Where the note lies in a record with more in it, that record. */
  notesRecord: Row | null;
  carried: CarriedFields;
  items: PurchaseBillItem[];
};

export type TaxMode = 'with' | 'without';

/** A grade that the reader of a bill thinks a line may mean. */
export type ScanCandidate = { productId: number; gradeId: number; score: number };

export type ScannedBillItem = {
  /** As the bill has it. */
  rawName: string;
  /** The grade that it was linked to; 0 for none. */
  productId: number;
  gradeId: number;
  needsReview: boolean;
  candidates: ScanCandidate[];
  qty: number;
  price: number;
  gst: number;
  unit: string;
  hsn: string;
  discountAmount: number;
  discountPercent: number;
};

/** What was read from the picture of a bill. */
export type ScannedBill = {
  items: ScannedBillItem[];
  printed: { tax: number; freight: number; discount: number; total: number };
  taxMode: TaxMode;
  billNo: string;
  date: string;
  note: string;
  supplier: { partyId: number; gstin: string; mobile: string; name: string; city: string };
};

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
