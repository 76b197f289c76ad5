import { groupBy } from '../foundation/texts/groupBy';
import { mapInSlices, type SlicedWork } from '../foundation/turns/runInSlices';
import type { Party } from './partyRecords';

const ACCENTS = /[\u0300-\u036f]/g;
const ACCENTED = /[\u00c0-\u024f]/;

/**
 * Sort key without accents and case. Compared as plain strings, because locale-aware sorting takes a phone a second
 * for a few thousand names.
 */
const sortKey = (name: string): string => {
  const plain = ACCENTED.test(name) ? name.normalize('NFD').replace(ACCENTS, '') : name;
  return plain.trim().toLowerCase();
};

type Keyed = { party: Party; key: string };

const compareKeys = (one: Keyed, other: Keyed): number =>
  one.key < other.key ? -1 : one.key > other.key ? 1 : 0;

/** Sorts parties by name, Hindi names last. Done letter by letter, so that `runInSlices` can split the work. */
export function* sortPartiesByName(parties: readonly Party[]): SlicedWork<Party[]> {
  const keyed = yield* mapInSlices(parties, (party): Keyed => ({ party, key: sortKey(party.name) }));
  const letters = groupBy(keyed, ({ key }) => key.charAt(0)).sort(([one], [other]) => (one < other ? -1 : 1));
  const sorted = yield* mapInSlices(letters, ([, members]) => members.sort(compareKeys));
  return sorted.flat().map(({ party }) => party);
}
