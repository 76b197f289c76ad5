import type { MixOption, MixPick } from '../../foundation/records/saleRecords';
import { mixOptionKey } from './mixRules';
import type { MixItem } from './savedMixes';

/** Pieces of each sweet in one box, by option key, in the order in which the sweets were put in. */
export type BoxContents = ReadonlyMap<string, number>;

export const EMPTY_BOX: BoxContents = new Map();

/** Adds or removes pieces of a sweet. At 0 the sweet leaves the box. */
export function withPieces(contents: BoxContents, key: string, change: number): BoxContents {
  const next = new Map(contents);
  const pcs = (contents.get(key) ?? 0) + change;
  if (pcs > 0) next.set(key, pcs);
  else next.delete(key);
  return next;
}

export const contentsFromPicks = (picks: MixPick[]): BoxContents =>
  picks.reduce((box, { option, pcs }) => withPieces(box, option.key, pcs), EMPTY_BOX);

/** The sweets of a box that are still sold. All others are left out. */
export const picksFromContents = (contents: BoxContents, options: MixOption[]): MixPick[] => {
  const byKey = new Map(options.map((option) => [option.key, option]));
  return [...contents].flatMap(([key, pcs]) => {
    const option = byKey.get(key);
    return option ? [{ option, pcs }] : [];
  });
};

/** Fills a box from a saved mix. `missing` counts the pieces that are no longer sold. */
export function contentsFromSavedMix(
  items: MixItem[],
  options: MixOption[],
): { contents: BoxContents; missing: number } {
  const offered = new Set(options.map(({ key }) => key));
  let contents = EMPTY_BOX;
  let missing = 0;
  for (const { product_id, quality_id, pcs } of items) {
    const key = mixOptionKey(product_id, quality_id);
    if (offered.has(key)) contents = withPieces(contents, key, pcs);
    else missing += pcs;
  }
  return { contents, missing };
}
