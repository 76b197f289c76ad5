import type { Locator } from 'playwright-core';
import { decodeQr } from '../tests/decodeQr.ts';

/** Reads the QR code in a picture on the screen, as a payment app would. */
export async function readQr(picture: Locator): Promise<string | undefined> {
  const pixels = await picture.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const canvas = document.createElement('canvas');
    canvas.width = image.naturalWidth;
    canvas.height = image.naturalHeight;
    const context = canvas.getContext('2d')!;
    context.drawImage(image, 0, 0);
    return { width: canvas.width, data: [...context.getImageData(0, 0, canvas.width, canvas.height).data] };
  });
  return decodeQr(Uint8ClampedArray.from(pixels.data), pixels.width, pixels.width)?.data;
}
