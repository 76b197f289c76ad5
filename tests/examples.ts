import type { CatalogGrade, CatalogPack, CatalogProduct } from '../src/foundation/records/catalogRecords';
import { type Customer, GUEST_CUSTOMER } from '../src/foundation/records/customerRecords';
import type { BillSaveInput, CartLine, MixPick, PosBill } from '../src/foundation/records/saleRecords';

/** Example products, bills and customers. Tests copy them and change only what their case is about. */
export const regular: CatalogGrade = {
  id: 11,
  quality_name: 'Regular',
  price_per_kg: 1200,
  is_default: true,
};
export const special: CatalogGrade = { id: 12, quality_name: 'Special', price_per_kg: 1600 };
export const quarter: CatalogPack = { pack_id: 1, label: '250g', weight_grams: 250, is_default: true };
export const half: CatalogPack = { pack_id: 2, label: '500g', weight_grams: 500 };

/** Sold by weight. Half a kilo of Regular has a fixed price of ₹650, where its weight would make ₹600. */
export const katli: CatalogProduct = {
  id: 1,
  name: 'Kaju Katli',
  category_id: '1',
  category_ids: ['1'],
  unit: 'Kg',
  is_weight: true,
  image_url: null,
  qualities: [regular, special],
  packs: [quarter, half],
  variation_prices: [{ id: 501, quality_id: 11, pack_id: 2, price: 650 }],
};

export const piece: CatalogGrade = { id: 21, quality_name: 'Regular', price_per_kg: 35, is_default: true };
export const six: CatalogPack = { pack_id: 8, label: 'Box of 6', weight_grams: 300, is_default: true };

/** Sold by the piece of 50 g. */
export const modak: CatalogProduct = {
  ...katli,
  id: 2,
  name: 'Modak',
  unit: 'Pcs',
  is_weight: false,
  unit_grams: 50,
  qualities: [piece],
  packs: [six],
  variation_prices: [],
};

/** 250 g of Kaju Katli, loose. */
export const looseKatli: CartLine = {
  line_id: 'line_1',
  product_id: 1,
  product_name: 'Kaju Katli',
  unit: 'Kg',
  is_weight: true,
  quality_id: 11,
  quality_name: 'Regular',
  pack_id: null,
  pack_label: null,
  grams: 250,
  qty: 1,
  rate_per_kg: 1200,
  amount: 300,
};

/** Pieces of a sweet in a mix box, 20 g and ₹24 each. */
export function pick(product: CatalogProduct, pcs: number): MixPick {
  const [quality = regular] = product.qualities;
  const key = `${product.id}:${quality.id}`;
  const piece = { pieceGrams: 20, piecePrice: 24 };
  return { pcs, option: { key, product, quality, kind: 'sugar', name: product.name, ...piece } };
}

export const openBill: PosBill = {
  id: 'bill_1',
  billNo: 'B000001',
  created_at: '2026-12-25T06:00:00.000Z',
  cart: [],
  customer: GUEST_CUSTOMER,
  discount: 0,
  discount_type: 'amount',
  packaging_charge: 0,
};

/** Sold to a walk-in for cash. */
export const soldBill: BillSaveInput = {
  cart: [looseKatli],
  payCash: 300,
  payUpi: 0,
  payCredit: 0,
  subtotal: 300,
  billDiscount: 0,
  totalAmount: 300,
  gstType: 'cash',
  docType: 'cash',
};

export const asha: Customer = { id: 31, name: 'Asha Rao', mobile: '9820011111', credit_balance: 1250 };
