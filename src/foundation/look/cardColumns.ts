import type { ScaledSize } from 'react-native';

/** How many cards fit side by side on a page. */
export const cardColumns = ({ width }: { width: number }): number =>
  width >= 1100 ? 3 : width >= 600 ? 2 : 1;

/** How many items fit side by side if each has a quantity field or buttons, which need more room than a card. */
export const rowColumns = ({ width }: { width: number }): number => (width >= 720 ? 2 : 1);

/** The width of a long word such as "Shankarpali" under a picture, in letters of ordinary size. */
const WORD_WIDTH = 68;

/**
 * How many tiles fit side by side if they are mostly a picture. Three on a phone, or two if its letters are so large that
 * words would be broken. `margins` is what a tile needs beside its words.
 */
export const tileColumns = ({ width, fontScale }: ScaledSize, margins = 34): number =>
  Math.max(Math.min(3, Math.floor(width / (margins + WORD_WIDTH * fontScale))), Math.floor(width / 160));
