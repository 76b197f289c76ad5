import type { Product } from './catalogue.ts';

/** A picture or video in the media library. */
export type MediaRow = {
  id: number;
  title: string;
  file_path: string;
  file_size: number;
  /** Only for uploads; the other pictures are drawn when they are fetched. */
  content?: { type: string; bytes: Uint8Array };
};

/** What is in the library when the demo starts: a picture of each product. */
export const productPhotos = (products: readonly Product[]): MediaRow[] =>
  products.flatMap(({ id, name, image }) =>
    image ? { id: 4000 + id, title: name, file_path: image, file_size: 38_000 + (id % 90) * 900 } : [],
  );
