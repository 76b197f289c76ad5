/**
 * Fields that the app sends because they make something better, by request. Other back offices may not know them, so
 * nothing may go wrong without them. README.md says what each is for.
 */
const EXTRA_FIELDS: Record<string, readonly string[]> = {
  kq_save_bill: ['customer_id'],
  kq_save_order: ['customer_id', 'packaging'],
  kq_save_payment_in: ['discount'],
  'POST /orders/:id/status': ['packs'],
  'POST /orders/:id/assign': ['from_rider_id'],
  'POST /products/adjust-stock': ['counted_qty', 'counted_at'],
  'POST /godown/adjust': ['counted_qty', 'counted_at'],
  'POST /manufacturing/factory/count': ['counted_qty', 'counted_at', 'expected_qty'],
};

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
