import { mapCustomer } from '../../customers/customers';
import {
  isTruthyFlag,
  numOrNull,
  recordOrEmpty,
  recordsOrEmpty,
  requireRecord,
  type Row,
} from '../../foundation/records/rows';
import { num, pickNumbers } from '../../foundation/texts/numbers';
import { pickTexts, textOf } from '../../foundation/texts/text';
import { salesPost } from '../../foundation/requests/transport';

/** A photographed paper slip as the back office reads it. What is missing on it is empty or 0. */
export type ScannedSlip = ReturnType<typeof parseScannedSlip>;

export function parseScannedSlip(row: Row) {
  const customer = recordOrEmpty(row.customer);
  return {
    /** The customer as written on the slip. */
    customer: pickTexts(customer, 'name', 'mobile', 'address'),
    /** Their record, if the back office knows them. */
    known: isTruthyFlag(customer.found) && num(customer.id) > 0 ? mapCustomer(customer) : null,
    lines: recordsOrEmpty(row.items).map((line) => ({
      /** The product and grade that the back office has recognised, and the weight of one unit. */
      ...pickNumbers(line, 'product_id', 'quality_id', 'grams', 'quantity'),
      ...pickTexts(line, 'raw_line', 'product_name'),
    })),
    ...pickTexts(row, 'order_type', 'ready_time', 'advance_mode', 'notes', 'slip_photo_url'),
    /** The date in the customer's words: "kal", "5 Nov", "12/11". */
    scheduled_date_raw: textOf(row.scheduled_date_raw),
    reminder_days: numOrNull(row.reminder_days) ?? undefined,
    advance_amount: num(row.advance_amount),
    /** A similar order of this customer was taken a few minutes ago. Its id may be unknown. */
    is_potential_duplicate: isTruthyFlag(row.is_potential_duplicate),
    duplicate_order_id: num(row.duplicate_order_id) || undefined,
  };
}

const READING_MS = 120_000;

export const scanOrderSlip = async (base64: string, mime = 'image/jpeg'): Promise<ScannedSlip> =>
  parseScannedSlip(
    requireRecord(await salesPost('kq_scan_slip', { base64, mime }, { timeoutMs: READING_MS })),
  );
