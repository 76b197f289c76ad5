import { create as qrCode } from 'qrcode';

/** The dots of a QR code in rows; true is dark. */
export function qrDots(text: string): boolean[][] {
  const { size, data } = qrCode(text, { errorCorrectionLevel: 'M' }).modules;
  return Array.from({ length: size }, (_, row) =>
    Array.from(data.slice(row * size, (row + 1) * size), Boolean),
  );
}
