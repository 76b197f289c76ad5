/** What the back office knows a sack's tag by; empty for any other scanned text, such as a product's barcode. */
export function tagCodeOf(scanned: string): string {
  const text = scanned.trim();
  return /^(KVR-LOT[:-]|LOT-)/.test(text) ? text.replace(/^KVR-LOT:/, 'KVR-LOT-') : '';
}

/** The tag with a number of a printed run. */
export const tagNumbered = (serial: number): string => `KVR-LOT-${String(serial).padStart(5, '0')}`;
