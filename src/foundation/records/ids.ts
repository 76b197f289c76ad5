/**
 * Ids keep the type in which the back office sends them. Grades and packs have both types, so compare their
 * ids with sameId.
 */
export type Id = number | string;

export const sameId = (one: Id | null | undefined, other: Id | null | undefined): boolean =>
  one === other || (typeof one !== typeof other && String(one ?? '') === String(other ?? ''));
