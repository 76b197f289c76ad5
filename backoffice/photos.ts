import { Resvg } from '@resvg/resvg-js';
import { pictureOfProduct, type Product } from './catalogue.ts';

/**
 * A product's picture as a PNG file, like the shop's real photos. Browsers and phones decode
 * those in the background.
 */
export const photoOf = (product: Product): Uint8Array<ArrayBuffer> =>
  new Uint8Array(new Resvg(pictureOfProduct(product), { font: { loadSystemFonts: false } }).render().asPng());
