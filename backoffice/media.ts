import type { Product } from './catalogue.ts';

/** A picture or video of the store's library. */
export type MediaRow = {
  id: number;
  title: string;
  file_path: string;
  file_size: number;
  /** What was uploaded since the demo started; the other pictures are drawn when somebody looks. */
  content?: { type: string; bytes: Uint8Array };
};

/** The library as the shop has it in the morning: a picture of each product. */
export const productPhotos = (products: readonly Product[]): MediaRow[] =>
  products.flatMap(({ id, name, image }) =>
    image ? { id: 4000 + id, title: name, file_path: image, file_size: 38_000 + (id % 90) * 900 } : [],
  );
