/**
 * Converts a scanned sack tag into the code that the back office uses. Empty for any other text, such as a product's
 * barcode.
 */
export function parseTagCode(scanned: string): string {
  const text = scanned.trim();
  return /^(KVR-LOT[:-]|LOT-)/.test(text) ? text.replace(/^KVR-LOT:/, 'KVR-LOT-') : '';
}

export const tagCodeOfNumber = (serial: number): string => `KVR-LOT-${String(serial).padStart(5, '0')}`;
