import { Resvg } from '@resvg/resvg-js';
import {
  BinaryBitmap,
  GlobalHistogramBinarizer,
  MultiFormatReader,
  NotFoundException,
  RGBLuminanceSource,
} from '@zxing/library';
import { decodeQr } from './decodeQr.ts';

/** What a scanner reads from a printed label; empty when it finds no code. */
export function readLabel({ picture }: { picture: string }): string {
  const { pixels, width, height } = new Resvg(picture, { font: { loadSystemFonts: false } }).render();
  // The reader below finds barcodes, but not every QR code.
  const qr = decodeQr(Uint8ClampedArray.from(pixels), width, height);
  if (qr) return qr.data;
  const gray = Uint8ClampedArray.from({ length: width * height }, (_, at) => pixels[at * 4]!);
  const source = new RGBLuminanceSource(gray, width, height);
  try {
    return new MultiFormatReader().decode(new BinaryBitmap(new GlobalHistogramBinarizer(source))).getText();
  } catch (error) {
    if (error instanceof NotFoundException) return '';
    throw error;
  }
}
