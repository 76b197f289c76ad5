import type { PermissionMap } from '../session/permissions';
import type { Id } from './ids';

/** One quality of a product with its selling rate. */
export type CatalogGrade = {
  id: Id;
  quality_name: string;
  /** Rupees per kilogram, or per unit of a piece product. */
  price_per_kg: number;
  mrp?: number;
  /** Kilograms, or units of a piece product. */
  stock?: number;
  on_hand?: number;
  reserved?: number;
  is_default?: boolean;
};

export type CatalogPack = { pack_id: Id; label: string; weight_grams: number; is_default?: boolean };

/** A fixed price of one grade in one pack; it wins over rate × weight. */
export type CatalogVariationPrice = {
  id?: number;
  quality_id: number;
  pack_id: number;
  price: number;
  is_default?: boolean;
};

export type CatalogProduct = {
  id: Id;
  name: string;
  hindi_name?: string;
  emoji?: string;
  barcode?: string;
  category_id: string;
  category_ids: string[];
  unit: string;
  /** Sold by weight; otherwise by the unit, and packs are counted in units. */
  is_weight: boolean;
  /** Grams of one unit of a piece product. */
  unit_grams?: number | null;
  product_type: 'sale';
  image_url: string | null;
  sales_count?: number;
  qualities: CatalogGrade[];
  packs: CatalogPack[];
  variation_prices: CatalogVariationPrice[];
};

export type CatalogCategory = { id: string; name: string };

export type CatalogBank = {
  id: number;
  bank_name: string;
  account_no: string;
  upi_id: string;
  show_qr: boolean;
};

export type PosCatalog = {
  categories: CatalogCategory[];
  products: CatalogProduct[];
  banks: CatalogBank[];
  paymentMethods: string[];
  nextBillNoCash: string;
  nextBillNoGst: string;
  cashPrefix: string;
  gstPrefix: string;
  permissions: PermissionMap;
  staffRole: string;
  canCollectPayments: boolean;
  /** Whose rights these are, as text: a copy kept on the phone may meet another person. */
  staffId?: string;
};
