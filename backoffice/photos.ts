import { Resvg } from '@resvg/resvg-js';
import { type Product, productSvg } from './catalogue.ts';

/**
 * A product's picture as a PNG file, which browsers and phones decode in the background, like the shop's real
 * photos.
 */
export const renderProductPhoto = (product: Product): Uint8Array<ArrayBuffer> =>
  new Uint8Array(new Resvg(productSvg(product), { font: { loadSystemFonts: false } }).render().asPng());
