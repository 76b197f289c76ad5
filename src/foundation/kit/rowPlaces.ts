export type Key = string | number;

/** How high rows turned out to be: those of a kind, told apart by the first guess, and the ones that differ. */
export type Heights = { alike: ReadonlyMap<number, number>; own: ReadonlyMap<Key, number> };
export const NOT_DRAWN_YET: Heights = { alike: new Map(), own: new Map() };

type Rows<Item> = {
  items: readonly Item[];
  columns: number;
  keyOf: (item: Item) => Key;
  /** A guess, and the same for all rows that look alike. */
  heightOf: (item: Item) => number;
};

export const isKnown = ({ alike, own }: Heights, key: Key, guess: number): boolean =>
  own.has(key) || alike.has(guess);

export const heightIn = ({ alike, own }: Heights, key: Key, guess: number): number =>
  own.get(key) ?? alike.get(guess) ?? guess;

export type Drawn = { key: Key; guess: number; height: number };

/** The first row of a kind speaks for all that are still to be drawn: they hardly move when their turn comes. */
export function withDrawn({ alike, own }: Heights, drawn: readonly Drawn[]): Heights {
  const heights = { alike: new Map(alike), own: new Map(own) };
  for (const { key, guess, height } of drawn)
    if (heights.alike.has(guess)) heights.own.set(key, height);
    else heights.alike.set(guess, height);
  return heights;
}

export const LIST_GAP = 8;

/** Where each row begins and, as the last one, where they all end. */
export function topsOf<Item>({ items, columns, keyOf, heightOf }: Rows<Item>, heights: Heights): number[] {
  const tops = [LIST_GAP];
  let height = 0;
  items.forEach((item, place) => {
    height = Math.max(height, heightIn(heights, keyOf(item), heightOf(item)));
    if ((place + 1) % columns && place + 1 < items.length) return;
    tops.push(tops.at(-1)! + height + LIST_GAP);
    height = 0;
  });
  return tops;
}

/** The row that stands there, found by halves: a long list has thousands. */
export function rowAt(tops: readonly number[], y: number): number {
  let row = 0;
  let end = tops.length - 1;
  while (end - row > 1) {
    const middle = (row + end) >> 1;
    if (tops[middle]! <= y) row = middle;
    else end = middle;
  }
  return row;
}
