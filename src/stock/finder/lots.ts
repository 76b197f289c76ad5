import { isRecord, optionalList, type Row } from '../../foundation/records/rows';
import { num } from '../../foundation/texts/numbers';
import { cachedFetch, cachedFetchAndParse, fetchAndCache } from '../../foundation/offline/cache';
import { salesPost } from '../../foundation/requests/transport';
import { textOf } from '../../foundation/texts/text';

/** A purchase lot: one grade from one supplier's bill. Quantities are in its `unit`, days are YYYY-MM-DD. */
export type Lot = ReturnType<typeof lotOf>;

/**
 * Extracts the lot code from a scanned text, which is the code itself or the link on a sticker. Empty for any other
 * text.
 */
export function parseLotCode(scanned: string): string {
  const text = scanned.trim();
  const code = /\/s\/([^/?#\s]+)/i.exec(text)?.[1] ?? text;
  return /^L\d{3,9}$/i.test(code) ? code.toUpperCase() : '';
}

const DAY = /^\d{4}-\d\d-\d\d/;
const dayOf = (value: unknown): string => DAY.exec(textOf(value))?.[0] ?? '';

function lotOf(row: Row) {
  const qty = num(row.base_qty);
  return {
    code: textOf(row.lot_code),
    /** Whether its purchase bill was deleted. */
    isVoid: row.status === 'void',
    product_id: num(row.product_id),
    product_name: textOf(row.product_name),
    quality_id: num(row.quality_id),
    quality_name: textOf(row.quality_name),
    unit: textOf(row.unit, 'Kg'),
    qty,
    /** If the lot came in packs: what they are called, how much one holds, and how many there were. */
    packUnit: textOf(row.pack_unit),
    packFactor: num(row.pack_factor),
    packs: num(row.pack_qty),
    left: row.left_qty === undefined ? qty : num(row.left_qty),
    sold: num(row.sold_qty),
    /** Current stock of the grade, from all lots together. */
    stock: num(row.stock_qty),
    rate: num(row.sale_rate),
    /** Undefined for users who may not see costs. */
    cost: row.amount === undefined ? undefined : { rate: num(row.purchase_rate), total: num(row.amount) },
    labels: num(row.labels_printed),
    supplier: textOf(row.supplier_name),
    bill: textOf(row.supplier_invoice_no),
    voucher: textOf(row.voucher_no),
    boughtOn: dayOf(row.purchase_date),
    madeOn: dayOf(row.mfg_date),
    expiresOn: dayOf(row.exp_date),
  };
}

const lotFromReply = (data: Row | null): Lot | null => (isRecord(data?.lot) ? lotOf(data.lot) : null);
const requestLot = (code: string) => () => salesPost<Row | null>('kq_lookup_lot', { code });

/** Null for a code that the back office does not know. Offline, the lot comes from the phone's cache. */
export const findLot = async (code: string): Promise<Lot | null> =>
  lotFromReply((await cachedFetch(`lots/${code}`, requestLot(code))).data);

/** Fetches the current state of a lot, never from the phone's cache. */
export const fetchFreshLot = async (code: string): Promise<Lot | null> =>
  lotFromReply(await fetchAndCache(`lots/${code}`, requestLot(code)));

export const fetchLotsOfGrade = (qualityId: number): Promise<Lot[]> =>
  cachedFetchAndParse(
    `lots/q${qualityId}`,
    () => salesPost('kq_quality_lots', { quality_id: qualityId }),
    (reply) => optionalList(reply, 'lots').map(lotOf),
  );
