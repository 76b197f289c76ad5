/**
 * Fields that the app sends because they make something better, by request. Other back offices may not know them, so
 * nothing may go wrong without them. README.md says what each is for.
 */
const EXTRA_FIELDS: Record<string, readonly string[]> = {
  kq_save_bill: ['customer_id'],
  kq_save_order: ['customer_id', 'packaging'],
  'POST /orders/:id/status': ['packs'],
  'POST /orders/:id/assign': ['from_rider_id'],
  'POST /products/adjust-stock': ['counted_qty', 'counted_at'],
  'POST /godown/adjust': ['counted_qty', 'counted_at', 'expected_qty'],
  'POST /manufacturing/factory/count': ['counted_qty', 'counted_at', 'expected_qty'],
};

/** The writes that every back office books once for each `client_ref`. */
const BOOKED_ONCE = new Set([
  'kq_save_bill',
  'kq_save_order',
  'kq_save_payment_in',
  'kq_set_payment_promise',
  'kq_submit_advance_request',
  'kq_accept_factory_batch',
  'kq_start_preparing_batch',
  'kq_complete_manufacturing_batch',
  'kq_send_whatsapp_message',
  'kq_log_label_print',
  'POST /products/adjust-stock',
  'POST /sale-return/from-bill',
]);

export const isBookedOnce = (request: string): boolean => BOOKED_ONCE.has(request);

/** Returns the content of a request as a back office reads it that knows none of the extra fields. */
export function withoutExtraFields<T extends object>(request: string, content: T): T {
  const extra = ['happened_at', ...(EXTRA_FIELDS[request] ?? [])];
  const strip = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(strip);
    if (!value || typeof value !== 'object' || value instanceof Blob) return value;
    const known = Object.entries(value).filter(([name]) => !extra.includes(name));
    return Object.fromEntries(known.map(([name, inner]) => [name, strip(inner)]));
  };
  return strip(content) as T;
}
