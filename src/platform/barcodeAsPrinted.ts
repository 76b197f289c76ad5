/**
 * Returns a scanned barcode as it is printed. Some detectors report an EAN-13 that begins with 0 as a UPC-A of twelve
 * digits. On the shop's own labels, these twelve digits would stand for another pack.
 */
export const barcodeAsPrinted = (data: string, kind: string): string =>
  kind === 'upc_a' && /^\d{12}$/.test(data) ? `0${data}` : data;
