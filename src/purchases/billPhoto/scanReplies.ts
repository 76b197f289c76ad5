import { leadingNumber } from '../../foundation/texts/numbers';
import { isRecord, isTruthyFlag, recordsOrEmpty, type Row } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';
import { parseTaxMode } from '../purchaseRecords';

/** The number at the start of a scanned text such as "5%" or "12.5 kg". */
const readNumber = (value: unknown): number => leadingNumber(textOf(value));

/** The scanner writes this into the notes. It is not a note by staff. */
const SCANNER_NOTE = 'Scanned via AI Bill Scanner';

/** A grade that the scan suggests for a line. */
export type ScanCandidate = ScannedBillItem['candidates'][number];

export type ScannedBillItem = ReturnType<typeof scannedItemOf>;
const scannedItemOf = (row: Row) => ({
  /** The item's name as printed on the bill. */
  rawName: textOf(row.raw_name ?? row.product_name).trim(),
  /** The product and grade to which the scan has linked the line; 0 for none. */
  productId: readNumber(row.matched_product_id),
  gradeId: readNumber(row.matched_quality_id),
  needsReview: isTruthyFlag(row.needs_review),
  candidates: recordsOrEmpty(row.candidates).map((candidate) => ({
    productId: readNumber(candidate.product_id),
    gradeId: readNumber(candidate.quality_id),
    score: readNumber(candidate.score),
  })),
  qty: readNumber(row.qty),
  price: readNumber(row.price),
  gst: readNumber(row.gst_pct),
  unit: textOf(row.unit),
  hsn: textOf(row.hsn_code),
  discountAmount: readNumber(row.discount_amount),
  discountPercent: readNumber(row.discount_percent),
});

/** A bill as it was read from a photo. */
export type ScannedBill = ReturnType<typeof parseScannedBill>;
export function parseScannedBill(row: Row) {
  const printed = isRecord(row.printed_totals) ? row.printed_totals : {};
  const note = textOf(row.notes);
  return {
    items: recordsOrEmpty(row.items).map(scannedItemOf),
    printed: {
      tax: readNumber(printed.tax_total),
      freight: readNumber(printed.packaging),
      discount: readNumber(printed.discount),
      total: readNumber(printed.grand_total),
    },
    taxMode: parseTaxMode(row),
    billNo: textOf(row.voucher_no).trim(),
    date: textOf(row.purchase_date),
    note: note === SCANNER_NOTE ? '' : note,
    supplier: {
      partyId: readNumber(row.supplier_id),
      gstin: textOf(row.supplier_gstin),
      mobile: textOf(row.supplier_mobile),
      name: textOf(row.supplier_name),
      city: textOf(row.supplier_city),
    },
  };
}

/** The state of a job in which the back office reads a bill's photo. */
export type ScanJob = ReturnType<typeof parseScanJob>;
export const parseScanJob = (row: Row) => ({
  id: textOf(row.job_id),
  status: row.status === 'completed' || row.status === 'failed' ? row.status : ('running' as const),
  /** In percent. */
  progress: readNumber(row.progress),
  step: textOf(row.step_label),
  result: isRecord(row.result) ? parseScannedBill(row.result) : null,
  error: textOf(row.error),
});
