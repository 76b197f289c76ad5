import { isTruthyFlag, requireRecord } from '../../foundation/records/rows';
import { salesPost } from '../../foundation/requests/transport';

/** A photographed paper slip as the back office reads it; anything on it may be missing. */
export type ScannedSlip = {
  customer?: {
    found?: boolean;
    id?: number;
    name?: string;
    mobile?: string;
    address?: string;
    lat?: number;
    lng?: number;
  };
  items?: {
    /** The product and grade that the back office has recognised in the line. */
    product_id?: number;
    quality_id?: number;
    /** The weight of one unit. */
    grams?: number;
    quantity?: number;
    raw_line?: string;
    product_name?: string;
  }[];
  order_type?: string;
  /** The date in the customer's words: "kal", "5 Nov", "12/11". */
  scheduled_date_raw?: string;
  ready_time?: string;
  reminder_days?: number;
  advance_amount?: number;
  advance_mode?: string;
  notes?: string;
  slip_photo_url?: string;
  /** A similar order of this customer was taken a few minutes ago. */
  is_potential_duplicate?: boolean;
  duplicate_order_id?: number;
};

const READING_MS = 120_000;

export async function scanOrderSlip(base64: string, mime = 'image/jpeg'): Promise<ScannedSlip> {
  const slip = requireRecord(await salesPost('kq_scan_slip', { base64, mime }, { timeoutMs: READING_MS }));
  return { ...(slip as ScannedSlip), is_potential_duplicate: isTruthyFlag(slip.is_potential_duplicate) };
}
