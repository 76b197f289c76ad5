import { Resvg } from '@resvg/resvg-js';
import { type Product, productSvg } from './catalogue.ts';

/**
 * A product's picture as a PNG file, like the shop's real photos. Browsers and phones decode
 * those in the background.
 */
export const renderProductPhoto = (product: Product): Uint8Array<ArrayBuffer> =>
  new Uint8Array(new Resvg(productSvg(product), { font: { loadSystemFonts: false } }).render().asPng());
