import { allStockItems } from './factory.ts';
import { parseTable } from './parseTable.ts';
import type { Shop } from './shop.ts';
import { SUPPLIER_ID_OFFSET } from './purchases.ts';
import { dayOf } from './time.ts';

/** The scan of a supplier's bill from a photo. `looks` counts how often the app has asked for its status. */
export type BillScan = { job_id: string; by: number; looks: number; result: object };

/**
 * The demo reads no image: every scan returns these lines. Columns: name on the bill | kilograms | correct
 * rate and the rate that was read | product | grade | confidence of the match
 */
const LINES = `
KAJU 320 | 11.34 | 660 660 | Kaju (Cashews) | W320 | sure
Badaam Caliphornia | 22.68 | 690 690 | Badam (Almonds) | California | likely
Pista sltd irani | 10 | 1180 1180 | Pista Salted | Iranian | maybe
Kismis kali | 12 | 415 45 | | |`;

const BILL_NO = 'NDF/26-27/2291';
const FREIGHT = 250;

const learnedNameKey = (partyId: unknown, name: unknown): string =>
  `${partyId} ${String(name).toLowerCase()}`;

/** Builds the result of a scan. Names that staff have matched to a product before are matched again. */
export function makeScanResult(shop: Shop) {
  const supplier = shop.suppliers[0]!;
  const partyId = supplier.id + SUPPLIER_ID_OFFSET;
  const goods = allStockItems(shop.products);
  let taxable = 0;
  const items = parseTable(LINES).map(([raw_name = '', qty, rates = '', product, grade, how]) => {
    const [rate, read] = rates.split(' ').map(Number);
    const thought = goods.find((one) => one.product_name === product && one.quality_name === grade);
    const learned = shop.learnedNames.get(learnedNameKey(partyId, raw_name));
    const linked = learned ?? (how === 'maybe' ? undefined : thought);
    taxable += Number(qty) * rate!;
    return {
      raw_name,
      qty: Number(qty),
      unit: 'Kg',
      price: read,
      gst_pct: 5,
      hsn_code: '08029000',
      matched_product_id: linked?.product_id ?? 0,
      matched_quality_id: linked?.quality_id ?? 0,
      needs_review: !learned && how === 'likely',
      candidates: thought
        ? [{ product_id: thought.product_id, quality_id: thought.quality_id, score: 71 }]
        : [],
    };
  });
  return {
    items,
    printed_totals: {
      tax_total: Math.round(taxable * 5) / 100,
      packaging: FREIGHT,
      discount: 0,
      grand_total: Math.round(taxable * 1.05 + FREIGHT),
    },
    tax_mode: 'without',
    voucher_no: BILL_NO,
    purchase_date: dayOf(),
    notes: 'Scanned via AI Bill Scanner',
    supplier_gstin: supplier.gst_no,
    supplier_name: supplier.name,
    supplier_mobile: supplier.mobile,
    supplier_city: supplier.city,
  };
}

const STEPS = ['Uploading image', 'Vision: analysing rows', 'Matching products'];

export function startScan(shop: Shop, by: number): BillScan {
  const scan = { job_id: `scan-${shop.billScans.length + 1}`, by, looks: 0, result: makeScanResult(shop) };
  shop.billScans.unshift(scan);
  return scan;
}

/** The status that the app polls. With each poll the scan is one step further. */
export function scanStatus({ job_id, looks, result }: BillScan): object {
  const step_label = STEPS[looks];
  return step_label
    ? { job_id, status: 'processing', progress: 20 + looks * 30, step_label }
    : { job_id, status: 'completed', progress: 100, step_label: 'Done', result };
}

type Mapping = { raw_name: string; product_id: number; quality_id: number };

export function learnBillNames(shop: Shop, partyId: unknown, items: Mapping[]): void {
  for (const { raw_name, product_id, quality_id } of items)
    shop.learnedNames.set(learnedNameKey(partyId, raw_name), { product_id, quality_id });
}
