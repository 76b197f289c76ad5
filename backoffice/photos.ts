import { Resvg } from '@resvg/resvg-js';
import { pictureOfProduct, type Product } from './catalogue.ts';

/** A product's picture in pixels, like the shop's photos: browsers and phones draw those beside the app's own work. */
export const photoOf = (product: Product): Uint8Array<ArrayBuffer> =>
  new Uint8Array(new Resvg(pictureOfProduct(product), { font: { loadSystemFonts: false } }).render().asPng());
