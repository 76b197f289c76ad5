import { imageUrl } from '../foundation/links/mediaUrl';
import { num } from '../foundation/texts/numbers';
import { idOf, isOne, listIn, recordsIn, type Row } from '../foundation/records/rows';
import type {
  CatalogBank,
  CatalogGrade,
  CatalogPack,
  CatalogProduct,
  CatalogVariationPrice,
  PosCatalog,
} from '../foundation/records/catalogRecords';
import type { PermissionMap } from '../foundation/session/permissions';
import { writtenOf, textOf } from '../foundation/texts/text';

type RowsByProduct = Record<string, Row[] | undefined>;

/** The back office's answer to "kq_get_pos_catalog"; anything in it may be missing. */
export type CatalogReply = {
  categories?: Row[];
  products?: Row[];
  qualities?: RowsByProduct;
  variations?: RowsByProduct;
  variation_prices?: RowsByProduct;
  weight_units?: string[];
  banks?: Row[];
  payment_methods?: string[];
  next_bill_no?: unknown;
  next_bill_no_cash?: unknown;
  next_bill_no_gst?: unknown;
  cash_invoice_prefix?: unknown;
  gst_invoice_prefix?: unknown;
  permissions?: PermissionMap;
  staff_role?: unknown;
  can_collect_payments?: unknown;
};

/** Unless the back office names others. */
export const PAYMENT_METHODS = ['cash', 'upi', 'split', 'udhaar'];

const gradeOf = (row: Row, index: number): CatalogGrade => ({
  id: idOf(row.id),
  quality_name: textOf(row.quality_name),
  price_per_kg: num(row.price_per_kg),
  mrp: num(row.mrp),
  stock: num(row.stock),
  on_hand: row.on_hand === undefined ? undefined : num(row.on_hand),
  reserved: num(row.reserved),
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

const bankOf = (row: Row): CatalogBank => ({
  id: num(row.id),
  bank_name: textOf(row.bank_name),
  account_no: textOf(row.account_no),
  upi_id: textOf(row.upi_id).trim(),
  show_qr: isOne(row.show_qr),
});

/** The app's catalogue from the back office's rows. Odd rows give odd products, never a failure. */
export function catalogueOf(reply: CatalogReply): PosCatalog {
  const weightUnits = new Set(
    (reply.weight_units ?? ['Kg', 'Gram', 'Litre']).map((unit) => textOf(unit).toLowerCase()),
  );

  function productOf(row: Row): CatalogProduct {
    const listed = (lists: RowsByProduct | undefined): Row[] => recordsIn(lists?.[writtenOf(row.id)]);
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
      product_type: 'sale',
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
    paymentMethods: reply.payment_methods ?? PAYMENT_METHODS,
    nextBillNoCash: textOf(reply.next_bill_no_cash) || textOf(reply.next_bill_no),
    nextBillNoGst: textOf(reply.next_bill_no_gst),
    cashPrefix: textOf(reply.cash_invoice_prefix),
    gstPrefix: textOf(reply.gst_invoice_prefix),
    permissions: reply.permissions ?? {},
    staffRole: textOf(reply.staff_role) || 'staff',
    canCollectPayments: isOne(reply.can_collect_payments),
  };
}
