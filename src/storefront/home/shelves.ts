import { parseJsonField } from '../../foundation/records/rows';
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

/** Reads the stored order: visible shelves first, in their order, then hidden ones. */
export function parseShelves(shelfOrder = ''): HomeShelf[] {
  const shown = new Set(tokensOf(shelfOrder).filter((token) => MANAGED.has(token)));
  return [...new Set([...shown, ...MANAGED.keys()])].map((key) => ({
    key,
    label: MANAGED.get(key)!,
    on: shown.has(key),
  }));
}

/** The order as it is stored. Shelves that staff cannot move keep their positions. */
export function buildShelfOrder(shelfOrder = '', shelves: HomeShelf[]): string {
  const coming = shelves.flatMap(({ key, on }) => (on ? key : []));
  const placed = tokensOf(shelfOrder).flatMap((token) =>
    MANAGED.has(token) ? (coming.shift() ?? []) : token,
  );
  return [...placed, ...coming].join(',');
}

/** Reads the stored ids of the hand-picked products. */
export function parseIds(json = ''): number[] {
  const ids = parseJsonField(json);
  return Array.isArray(ids) ? [...new Set(ids.map(Number).filter(Boolean))] : [];
}
