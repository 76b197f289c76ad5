/*
 * Checks that only twelve digits reported as UPC-A get a 0 in front, and that other codes stay
 * unchanged.
 */
import { barcodeAsPrinted } from './barcodeAsPrinted';

test.each([
  ['a label code read as UPC-A keeps its leading zero', '000120034567', 'upc_a', '0000120034567'],
  ['an EAN-13 is whole', '0000120034567', 'ean13', '0000120034567'],
  ['twelve digits of another kind are as printed', '000120034567', 'code128', '000120034567'],
])('%s', (_, data, kind, text) => {
  expect(barcodeAsPrinted(data, kind)).toBe(text);
});
