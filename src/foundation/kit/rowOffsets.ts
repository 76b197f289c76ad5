export type RowKey = string | number;

/**
 * The measured heights of rows. `alike` has one height for all rows of a kind, by the estimate that they share.
 * `own` has the heights of rows that differ from their kind, by key.
 */
export type MeasuredHeights = { alike: ReadonlyMap<number, number>; own: ReadonlyMap<RowKey, number> };
export const NOTHING_MEASURED: MeasuredHeights = { alike: new Map(), own: new Map() };

type Rows<Item> = {
  items: readonly Item[];
  columns: number;
  keyOf: (item: Item) => RowKey;
  /** An estimate, the same for all rows of one kind. */
  heightOf: (item: Item) => number;
};

export const isHeightMeasured = ({ alike, own }: MeasuredHeights, key: RowKey, guess: number): boolean =>
  own.has(key) || alike.has(guess);

export const measuredOrEstimated = ({ alike, own }: MeasuredHeights, key: RowKey, guess: number): number =>
  own.get(key) ?? alike.get(guess) ?? guess;

export type MeasuredRow = { key: RowKey; guess: number; height: number };

/**
 * Adds new measurements. The first measured row of a kind sets the height of all that are not rendered yet,
 * so that they hardly move later.
 */
export function addMeasurements(
  { alike, own }: MeasuredHeights,
  measured: readonly MeasuredRow[],
): MeasuredHeights {
  const heights = { alike: new Map(alike), own: new Map(own) };
  for (const { key, guess, height } of measured)
    if (heights.alike.has(guess)) heights.own.set(key, height);
    else heights.alike.set(guess, height);
  return heights;
}

export const LIST_GAP = 8;

/** The top of each row, followed by the end of the last one. */
export function rowOffsets<Item>(
  { items, columns, keyOf, heightOf }: Rows<Item>,
  heights: MeasuredHeights,
): number[] {
  const tops = [LIST_GAP];
  let height = 0;
  items.forEach((item, index) => {
    height = Math.max(height, measuredOrEstimated(heights, keyOf(item), heightOf(item)));
    if ((index + 1) % columns && index + 1 < items.length) return;
    tops.push(tops.at(-1)! + height + LIST_GAP);
    height = 0;
  });
  return tops;
}

/** The index of the row at this offset, by binary search. */
export function rowIndexAt(tops: readonly number[], y: number): number {
  let row = 0;
  let end = tops.length - 1;
  while (end - row > 1) {
    const middle = (row + end) >> 1;
    if (tops[middle]! <= y) row = middle;
    else end = middle;
  }
  return row;
}
