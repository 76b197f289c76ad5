import type { PurchaseLine } from '../src/purchases/billEditor/purchaseLine';
import type { PurchaseInit, PurchaseParty, PurchaseProduct } from '../src/purchases/purchaseRecords';

/**
 * Example products, suppliers and lines of purchases. Tests copy them and change only what their case is about.
 */
export const almonds: PurchaseProduct = {
  id: 185,
  name: 'Badam (Almonds)',
  unit: 'Kg',
  gst: 5,
  hsn: '08029000',
  grades: [
    { id: 1253, name: 'California', price: 980, stock: 13.75, avgCost: 612.5 },
    { id: 1254, name: 'Mamra', price: 2400, stock: 6, avgCost: 0 },
  ],
};

export const cashews: PurchaseProduct = {
  ...almonds,
  id: 186,
  name: 'Kaju (Cashews)',
  grades: [
    { id: 1256, name: 'W240', price: 1080, stock: 13.25, avgCost: 756 },
    { id: 1257, name: 'W320', price: 940, stock: 19.25, avgCost: 658 },
  ],
};

export const navkar: PurchaseParty = {
  id: 100_501,
  name: 'Navkar Traders',
  mobile: '+91 98900 00000',
  city: 'Navi Mumbai',
  gstin: '27AAGFN2210K1ZG',
  state: '',
  balance: 0,
  isSupplier: true,
};

/** A customer who may sell something too. */
export const caterer: PurchaseParty = {
  ...navkar,
  id: 12,
  name: 'Shree Caterers',
  mobile: '9822000000',
  gstin: '',
  isSupplier: false,
};

export const choices: PurchaseInit = {
  nextNo: 'PUR-901',
  banks: [{ id: 2, name: 'Deccan Merchants Bank' }],
  parties: [navkar, caterer],
  products: [almonds, cashews],
};

/** A line that is not linked to a product yet. */
export const line: PurchaseLine = {
  key: 'l1',
  productId: 0,
  gradeId: 0,
  name: 'Item',
  grade: '',
  unit: 'Kg',
  qty: '1',
  rate: '100',
  gst: '0',
  hsn: '',
  discountAmount: 0,
  discountPercent: 0,
  rawName: '',
  candidates: [],
  review: false,
  pack: null,
};
