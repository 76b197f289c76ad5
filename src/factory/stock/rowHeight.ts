import { isTablet } from '../../foundation/tablet';

const NAME = 19;
const SMALL = 17;
const PAD = 7;

/** A row with a name on at most two lines, and so many smaller ones below it. */
export const rowHeight = (fontScale: number, lines: number): number => {
  const larger = isTablet ? 4 : 0;
  return Math.ceil(2 * PAD + (2 * (NAME + larger) + lines * (SMALL + larger)) * fontScale);
};
