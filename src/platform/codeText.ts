/**
 * A code as it is printed. Some detectors take an EAN-13 that begins with 0 for a UPC-A and report
 * its other twelve digits, which would name a different pack on the shop's own labels.
 */
export const codeText = (data: string, kind: string): string =>
  kind === 'upc_a' && /^\d{12}$/.test(data) ? `0${data}` : data;
