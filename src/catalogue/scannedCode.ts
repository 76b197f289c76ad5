import { num } from '../foundation/texts/numbers';
import { salesPost } from '../foundation/requests/transport';
import type { CatalogPack, CatalogProduct } from '../foundation/records/catalogRecords';
import { type Id, sameId } from '../foundation/records/ids';
import { barcodeOf } from '../foundation/texts/typed';
import { textOf } from '../foundation/texts/text';
import { onCatalogUpdate } from './catalogue';
import { perCatalogue } from './perCatalogue';
import { productById } from './productIndex';

const byGrade = perCatalogue((products) => {
  const index = new Map<number, CatalogProduct>();
  for (const product of products) {
    for (const { id } of product.qualities) {
      if (!index.has(Number(id))) index.set(Number(id), product);
    }
  }
  return index;
});

const byBarcode = perCatalogue((products) => {
  const index = new Map<string, CatalogProduct>();
  for (const product of products) {
    for (const code of [barcodeOf(product.barcode ?? ''), String(product.id)]) {
      if (code && !index.has(code)) index.set(code, product);
    }
  }
  return index;
});

/** The product with a grade as its default, and a pack (or none) when the code tells about packs. */
const scanned = (product: CatalogProduct, gradeId: Id, packId?: Id | null): CatalogProduct => ({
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

/** The twelve digits of a label code; an EAN-13 rendering adds a check digit. */
function labelDigits(code: string): string | null {
  const digits = code.replace(/\D/g, '');
  return digits.length === 12 || digits.length === 13 ? digits.slice(0, 12) : null;
}

/** What the shop's own label names: a grade in six digits, and in six more the fixed price of a pack. */
export function resolveCodeLocally(code: string, products: CatalogProduct[]): CatalogProduct | null {
  const digits = labelDigits(code);
  if (!digits) return null;
  const first = Number(digits.slice(0, 6));
  const gradeId = first || Number(digits);
  const priceId = first ? Number(digits.slice(6)) : 0;
  const product = byGrade(products).get(gradeId);
  if (!gradeId || !product) return null;
  if (!priceId) return scanned(product, gradeId, null);
  const price = product.variation_prices.find(({ id }) => id === priceId);
  if (!price || !product.packs.some(({ pack_id }) => sameId(pack_id, price.pack_id))) return null;
  return scanned(product, gradeId, price.pack_id);
}

type ScanReply = {
  product_id?: Id;
  product_name?: unknown;
  barcode?: unknown;
  quality_id?: Id;
  quality_name?: unknown;
  price_per_kg?: unknown;
  stock_qty?: unknown;
  pack_id?: Id | null;
  pack_label?: unknown;
  pack_weight?: unknown;
  unit_grams?: unknown;
};

/**
 * Codes that the back office has explained in this run. What they name stays true; the rates that
 * came along are as old as the catalogue of their time.
 */
const explained = new Map<string, { reply: ScanReply; rates: number }>();
/** For whoever has bound a code to other goods. */
export const forgetScannedCodes = (): void => explained.clear();

let catalogues = 0;
onCatalogUpdate(() => {
  catalogues++;
});

function packOf({ pack_id, pack_label, pack_weight, unit_grams }: ScanReply): CatalogPack {
  const grams = num(pack_weight) || num(unit_grams, 1000);
  return {
    pack_id: pack_id || `w${grams}`,
    label: textOf(pack_label) || (grams >= 1000 ? `${grams / 1000}kg` : `${grams}g`),
    weight_grams: grams,
    is_default: true,
  };
}

/** The explained code as goods of the catalogue, at the catalogue's prices. */
function inCatalogue(reply: ScanReply, products: CatalogProduct[]): CatalogProduct | null {
  const { product_id = '', quality_id = '' } = reply;
  const product = productById(products, product_id);
  if (!product?.qualities.some(({ id }) => sameId(id, quality_id))) return null;
  // Of goods by the piece a weight alone says nothing.
  if (!reply.pack_id && !num(reply.pack_weight) && !product.is_weight)
    return scanned(product, quality_id, null);
  const pack = packOf(reply);
  const same = product.packs.find(({ pack_id, weight_grams }) =>
    reply.pack_id ? sameId(pack_id, pack.pack_id) : weight_grams === pack.weight_grams,
  );
  const found = scanned(product, quality_id, (same ?? pack).pack_id);
  // A pack that is newer than the phone's catalogue still has to be the one that is sold.
  return same ? found : { ...found, packs: [...found.packs, pack] };
}

/** Goods that the phone's catalogue lacks, as far as the back office describes them. */
const standAlone = (reply: ScanReply, code: string): CatalogProduct => ({
  id: num(reply.product_id),
  name: textOf(reply.product_name),
  category_id: 'all',
  category_ids: [],
  unit: 'Kg',
  is_weight: true,
  barcode: textOf(reply.barcode) || code,
  image_url: null,
  qualities: [
    {
      id: num(reply.quality_id),
      quality_name: textOf(reply.quality_name) || 'Standard',
      price_per_kg: num(reply.price_per_kg),
      stock: num(reply.stock_qty),
      is_default: true,
    },
  ],
  packs: [packOf(reply)],
  variation_prices: [],
});

/** A code, and the twelve digits that a maker printed where the scanner has put a 0 in front. */
const spellingsOf = (code: string): string[] => (/^0\d{12}$/.test(code) ? [code, code.slice(1)] : [code]);

const withBarcode = (code: string, products: CatalogProduct[]): CatalogProduct | undefined =>
  [...spellingsOf(code), code.toLowerCase()]
    .map((spelling) => byBarcode(products).get(spelling))
    .find((product) => product !== undefined);

/** What the back office says of a code: null where it knows none, undefined where it has not answered. */
async function explain(code: string): Promise<ScanReply | null | undefined> {
  try {
    for (const barcode of spellingsOf(code)) {
      const reply = await salesPost<ScanReply | null>('kq_scan_barcode', { barcode });
      if (!reply?.product_id) continue;
      explained.set(code, { reply, rates: catalogues });
      return reply;
    }
    return null;
  } catch {
    return undefined;
  }
}

/** A label whose pack price the phone does not know yet still names its grade. */
function gradeOfLabel(code: string, products: CatalogProduct[]): CatalogProduct | null {
  const gradeId = Number(labelDigits(code)?.slice(0, 6) ?? 0);
  const product = byGrade(products).get(gradeId);
  return gradeId && product ? scanned(product, gradeId) : null;
}

/** A link on a label carries its code behind "/s/". */
const LINK = /^https?:\/\/[^?#]*\/s\/([\w.-]+)\/?(?:[?#].*)?$/i;

/** The product that a scanned text names, or null. Never fails; only unknown codes wait for the network. */
export async function lookupBarcode(
  text: string,
  products: CatalogProduct[],
): Promise<CatalogProduct | null> {
  const code = barcodeOf(LINK.exec(text.trim())?.[1] ?? text);
  if (!code) return null;
  const atHand = resolveCodeLocally(code, products) ?? withBarcode(code, products);
  if (atHand) return atHand;

  const known = explained.get(code);
  const isCurrent = known && (known.rates === catalogues || inCatalogue(known.reply, products));
  const told = isCurrent ? known.reply : await explain(code);
  const reply = told === undefined ? known?.reply : told;
  // A maker's code may begin with the number of a grade: only silence leaves that guess.
  if (!reply) return reply === null ? null : gradeOfLabel(code, products);
  return inCatalogue(reply, products) ?? standAlone(reply, code);
}
