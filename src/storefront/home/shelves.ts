import { parsed } from '../../foundation/records/rows';
/** A product shelf of the web store's home page that staff may move and hide. */
export type HomeShelf = { key: string; label: string; on: boolean };

const MANAGED = new Map([
  ['trending', 'Trending'],
  ['new_launches', 'New Launches'],
  ['new_offers', 'New Offers'],
  ['recently_viewed', 'Recently Viewed'],
]);

const USUAL_ORDER = 'buy_again,trending,new_launches,new_offers,recently_viewed';

const tokensOf = (shelfOrder: string): string[] =>
  (shelfOrder || USUAL_ORDER).split(',').flatMap((token) => token.trim() || []);

/** The shelves that show, in their order, and then the hidden ones. */
export function parseShelves(shelfOrder = ''): HomeShelf[] {
  const shown = new Set(tokensOf(shelfOrder).filter((token) => MANAGED.has(token)));
  return [...new Set([...shown, ...MANAGED.keys()])].map((key) => ({
    key,
    label: MANAGED.get(key)!,
    on: shown.has(key),
  }));
}

/** The order to store: shelves that the web store places by itself keep their places in it. */
export function buildShelfOrder(shelfOrder = '', shelves: HomeShelf[]): string {
  const coming = shelves.flatMap(({ key, on }) => (on ? key : []));
  const placed = tokensOf(shelfOrder).flatMap((token) =>
    MANAGED.has(token) ? (coming.shift() ?? []) : token,
  );
  return [...placed, ...coming].join(',');
}

/** The products of the shelf that is picked by hand. */
export function parseIds(json = ''): number[] {
  const ids = parsed(json);
  return Array.isArray(ids) ? [...new Set(ids.map(Number).filter(Boolean))] : [];
}
