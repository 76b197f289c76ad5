import { imageUrl } from '../links/mediaUrl';
import type { PermissionMap } from '../session/permissions';
import { num } from '../texts/numbers';
import { textOf, writtenOf } from '../texts/text';
import type { Id } from './ids';
import { idOf, isOne, listIn, recordIn, recordsIn, type Row } from './rows';

/** One quality of a product with its selling rate. */
export type CatalogGrade = {
  id: Id;
  quality_name: string;
  /** Rupees per kilogram, or per unit of a piece product. */
  price_per_kg: number;
  /** Kilograms, or units of a piece product. */
  stock?: number;
  on_hand?: number;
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
  image_url: string | null;
  sales_count?: number;
  qualities: CatalogGrade[];
  packs: CatalogPack[];
  variation_prices: CatalogVariationPrice[];
};

export type CatalogCategory = { id: string; name: string };

export type CatalogBank = ReturnType<typeof bankOf>;

export type PosCatalog = ReturnType<typeof catalogueOf> & {
  /** Whose rights these are, as text: a copy kept on the phone may meet another person. */
  staffId?: string;
};

/** Unless the back office names others. */
const PAYMENT_METHODS = ['cash', 'upi', 'split', 'udhaar'];

const gradeOf = (row: Row, index: number): CatalogGrade => ({
  id: idOf(row.id),
  quality_name: textOf(row.quality_name),
  price_per_kg: num(row.price_per_kg),
  stock: num(row.stock),
  on_hand: row.on_hand === undefined ? undefined : num(row.on_hand),
  is_default: index === 0,
});

const fixedPriceOf = (row: Row): CatalogVariationPrice => ({
  id: num(row.id) || undefined,
  quality_id: num(row.quality_id),
  pack_id: num(row.pack_id),
  price: num(row.price),
  is_default: isOne(row.is_default),
});

function packsOf(rows: Row[], prices: CatalogVariationPrice[]): CatalogPack[] {
  const preferred = prices.find(({ is_default }) => is_default);
  return rows.map((row, index) => ({
    pack_id: idOf(row.pack_id),
    label: textOf(row.label),
    weight_grams: num(row.weight_grams),
    is_default: preferred ? writtenOf(row.pack_id) === writtenOf(preferred.pack_id) : index === 0,
  }));
}

const bankOf = (row: Row) => ({
  id: num(row.id),
  bank_name: textOf(row.bank_name),
  account_no: textOf(row.account_no),
  upi_id: textOf(row.upi_id).trim(),
  show_qr: isOne(row.show_qr),
});

const textsIn = (value: unknown, usual: string[]): string[] =>
  Array.isArray(value) ? value.map((one) => textOf(one)) : usual;

/** The app's catalogue from the back office's rows. Odd rows give odd products, never a failure. */
export function catalogueOf(reply: Row) {
  const weightUnits = new Set(
    textsIn(reply.weight_units, ['Kg', 'Gram', 'Litre']).map((unit) => unit.toLowerCase()),
  );

  function productOf(row: Row): CatalogProduct {
    const listed = (lists: unknown): Row[] => recordsIn(recordIn(lists)[writtenOf(row.id)]);
    const categoryIds = textOf(row.category_ids)
      .split(',')
      .map((id) => id.trim())
      .filter(Boolean);
    const unit = textOf(row.unit) || 'Kg';
    const prices = listed(reply.variation_prices).map(fixedPriceOf);
    return {
      id: idOf(row.id),
      name: textOf(row.name),
      hindi_name: textOf(row.hindi_name) || undefined,
      emoji: textOf(row.emoji) || undefined,
      barcode: textOf(row.barcode) || undefined,
      category_ids: categoryIds,
      category_id: categoryIds[0] ?? 'all',
      unit,
      is_weight: weightUnits.has(unit.toLowerCase()),
      unit_grams: num(row.unit_grams) || null,
      image_url: imageUrl(row.image),
      sales_count: num(row.sales_count),
      qualities: listed(reply.qualities).map(gradeOf),
      packs: packsOf(listed(reply.variations), prices),
      variation_prices: prices,
    };
  }

  return {
    categories: [
      { id: 'all', name: 'All' },
      { id: 'most_sold', name: '🔥 Most Sold' },
      ...recordsIn(reply.categories).map(({ id, name }) => ({
        id: writtenOf(id),
        name: textOf(name),
      })),
    ],
    products: listIn(reply, 'products').map(productOf),
    banks: recordsIn(reply.banks).map(bankOf),
    paymentMethods: textsIn(reply.payment_methods, PAYMENT_METHODS),
    permissions: recordIn(reply.permissions) as PermissionMap,
    staffRole: textOf(reply.staff_role) || 'staff',
    canCollectPayments: isOne(reply.can_collect_payments),
  };
}
