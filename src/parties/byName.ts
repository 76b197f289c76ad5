import { groupedBy } from '../foundation/texts/groupedBy';
import { each, type Work } from '../foundation/turns/inParts';
import type { Party } from './partyRecords';

const ACCENTS = /[\u0300-\u036f]/g;
const ACCENTED = /[\u00c0-\u024f]/;

/** Compared as plain texts: a phone takes a second to sort some thousand names by its own language's rules. */
const keyOf = (name: string): string => {
  const plain = ACCENTED.test(name) ? name.normalize('NFD').replace(ACCENTS, '') : name;
  return plain.trim().toLowerCase();
};

type Keyed = { party: Party; key: string };

const inOrder = (one: Keyed, other: Keyed): number =>
  one.key < other.key ? -1 : one.key > other.key ? 1 : 0;

/** Parties in the order of a telephone book, Hindi names after the others: sorted letter by letter, to be done in parts. */
export function* byName(parties: readonly Party[]): Work<Party[]> {
  const keyed = yield* each(parties, (party): Keyed => ({ party, key: keyOf(party.name) }));
  const letters = groupedBy(keyed, ({ key }) => key.charAt(0)).sort(([one], [other]) =>
    one < other ? -1 : 1,
  );
  const sorted = yield* each(letters, ([, members]) => members.sort(inOrder));
  return sorted.flat().map(({ party }) => party);
}
