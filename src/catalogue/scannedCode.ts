import { num, pickNumbers } from '../foundation/texts/numbers';
import { salesPost } from '../foundation/requests/transport';
import type { CatalogPack, CatalogProduct } from '../foundation/records/catalogRecords';
import { type Id, sameId } from '../foundation/records/ids';
import { recordOrEmpty, type Row } from '../foundation/records/rows';
import { normalizeBarcode } from '../foundation/texts/typedInput';
import { pickTexts } from '../foundation/texts/text';
import { onCatalogUpdate } from './catalogue';
import { memoizePerCatalogue } from './memoizePerCatalogue';
import { productById } from './productIndex';

const byGrade = memoizePerCatalogue((products) => {
  const index = new Map<number, CatalogProduct>();
  for (const product of products) {
    for (const { id } of product.qualities) {
      if (!index.has(Number(id))) index.set(Number(id), product);
    }
  }
  return index;
});

const byBarcode = memoizePerCatalogue((products) => {
  const index = new Map<string, CatalogProduct>();
  for (const product of products) {
    for (const code of [normalizeBarcode(product.barcode ?? ''), String(product.id)]) {
      if (code && !index.has(code)) index.set(code, product);
    }
  }
  return index;
});

/**
 * Copies a product with the scanned grade, and the scanned pack if any, marked as default. `packId` is null
 * for loose goods, and undefined if the code says nothing about packs.
 */
const withDefaults = (product: CatalogProduct, gradeId: Id, packId?: Id | null): CatalogProduct => ({
  ...product,
  qualities: product.qualities.map((grade) => ({ ...grade, is_default: sameId(grade.id, gradeId) })),
  packs:
    packId === undefined
      ? product.packs
      : product.packs.map((pack) => ({
          ...pack,
          is_default: packId !== null && sameId(pack.pack_id, packId),
        })),
});

/** The twelve digits of a label code, without the check digit that EAN-13 adds. Null for any other code. */
function labelDigits(code: string): string | null {
  const digits = code.replace(/\D/g, '');
  return digits.length === 12 || digits.length === 13 ? digits.slice(0, 12) : null;
}

/** Decodes a label of the shop: six digits are the grade's id, and six the id of a pack's fixed price. */
export function resolveCodeLocally(code: string, products: CatalogProduct[]): CatalogProduct | null {
  const digits = labelDigits(code);
  if (!digits) return null;
  const first = Number(digits.slice(0, 6));
  const gradeId = first || Number(digits);
  const priceId = first ? Number(digits.slice(6)) : 0;
  const product = byGrade(products).get(gradeId);
  if (!gradeId || !product) return null;
  if (!priceId) return withDefaults(product, gradeId, null);
  const price = product.variation_prices.find(({ id }) => id === priceId);
  if (!price || !product.packs.some(({ pack_id }) => sameId(pack_id, price.pack_id))) return null;
  return withDefaults(product, gradeId, price.pack_id);
}

/** What the back office knows about a code. Ids are 0 if it names no product or no pack. */
type ScanReply = ReturnType<typeof scanReplyOf>;

const scanReplyOf = (row: Row) => ({
  ...pickNumbers(row, 'product_id', 'quality_id', 'pack_id', 'price_per_kg', 'stock_qty', 'pack_weight'),
  ...pickTexts(row, 'product_name', 'barcode', 'quality_name', 'pack_label'),
  /** Goods without a unit weight are sold by the kilogram. */
  unit_grams: num(row.unit_grams) || 1000,
});

/**
 * Codes that the back office has resolved since the app started. The product in a reply stays valid, but its
 * rates may be outdated once a newer catalogue has been loaded.
 */
const resolvedCodes = new Map<string, { reply: ScanReply; catalogueNo: number }>();
/** Call this after a barcode was assigned to another product. */
export const forgetScannedCodes = (): void => resolvedCodes.clear();

let catalogueCount = 0;
onCatalogUpdate(() => {
  catalogueCount++;
});

function packOf({ pack_id, pack_label, pack_weight, unit_grams }: ScanReply): CatalogPack {
  const grams = pack_weight || unit_grams;
  return {
    pack_id: pack_id || `w${grams}`,
    label: pack_label || (grams >= 1000 ? `${grams / 1000}kg` : `${grams}g`),
    weight_grams: grams,
    is_default: true,
  };
}

/** Finds the product of a resolved code in the catalogue, so that it is sold at the catalogue's prices. */
function findInCatalogue(reply: ScanReply, products: CatalogProduct[]): CatalogProduct | null {
  const { product_id, quality_id } = reply;
  const product = productById(products, product_id);
  if (!product?.qualities.some(({ id }) => sameId(id, quality_id))) return null;
  // For goods sold by the piece, a reply without a pack means loose pieces.
  if (!reply.pack_id && !reply.pack_weight && !product.is_weight)
    return withDefaults(product, quality_id, null);
  const pack = packOf(reply);
  const knownPack = product.packs.find(({ pack_id, weight_grams }) =>
    reply.pack_id ? sameId(pack_id, pack.pack_id) : weight_grams === pack.weight_grams,
  );
  const match = withDefaults(product, quality_id, (knownPack ?? pack).pack_id);
  // A pack that is missing from the phone's catalogue is added, because it is the one that was scanned.
  return knownPack ? match : { ...match, packs: [...match.packs, pack] };
}

/** Builds a product from the back office's reply, for goods that are missing from the phone's catalogue. */
const productFromReply = (reply: ScanReply, code: string): CatalogProduct => ({
  id: reply.product_id,
  name: reply.product_name,
  category_id: 'all',
  category_ids: [],
  unit: 'Kg',
  is_weight: true,
  barcode: reply.barcode || code,
  image_url: null,
  qualities: [
    {
      id: reply.quality_id,
      quality_name: reply.quality_name || 'Standard',
      price_per_kg: reply.price_per_kg,
      stock: reply.stock_qty,
      is_default: true,
    },
  ],
  packs: [packOf(reply)],
  variation_prices: [],
});

/** The code and, if it may be a 12-digit UPC-A code with a 0 that the scanner added, also without the 0. */
const spellingsOf = (code: string): string[] => (/^0\d{12}$/.test(code) ? [code, code.slice(1)] : [code]);

const withBarcode = (code: string, products: CatalogProduct[]): CatalogProduct | undefined =>
  [...spellingsOf(code), code.toLowerCase()]
    .map((spelling) => byBarcode(products).get(spelling))
    .find((product) => product !== undefined);

/** Asks the back office about a code: null if it does not know the code, undefined if it did not answer. */
async function askBackOffice(code: string): Promise<ScanReply | null | undefined> {
  try {
    for (const barcode of spellingsOf(code)) {
      const reply = scanReplyOf(recordOrEmpty(await salesPost('kq_scan_barcode', { barcode })));
      if (!reply.product_id) continue;
      resolvedCodes.set(code, { reply, catalogueNo: catalogueCount });
      return reply;
    }
    return null;
  } catch {
    return undefined;
  }
}

/** Finds at least the grade of a label whose pack price is not in the phone's catalogue yet. */
function findByGradeDigits(code: string, products: CatalogProduct[]): CatalogProduct | null {
  const gradeId = Number(labelDigits(code)?.slice(0, 6) ?? 0);
  const product = byGrade(products).get(gradeId);
  return gradeId && product ? withDefaults(product, gradeId) : null;
}

/** Some labels carry a link, with the code after "/s/". */
const LINK = /^https?:\/\/[^?#]*\/s\/([\w.-]+)\/?(?:[?#].*)?$/i;

/**
 * Finds the product for a scanned text, or null. Never throws. Asks the back office only about codes that the
 * phone cannot resolve.
 */
export async function lookupBarcode(
  text: string,
  products: CatalogProduct[],
): Promise<CatalogProduct | null> {
  const code = normalizeBarcode(LINK.exec(text.trim())?.[1] ?? text);
  if (!code) return null;
  const local = resolveCodeLocally(code, products) ?? withBarcode(code, products);
  if (local) return local;

  const known = resolvedCodes.get(code);
  const isCurrent = known && (known.catalogueNo === catalogueCount || findInCatalogue(known.reply, products));
  const answer = isCurrent ? known.reply : await askBackOffice(code);
  const reply = answer === undefined ? known?.reply : answer;
  // Only guess the grade if the back office did not answer, because a manufacturer's code can begin with the
  // same digits.
  if (!reply) return reply === null ? null : findByGradeDigits(code, products);
  return findInCatalogue(reply, products) ?? productFromReply(reply, code);
}
