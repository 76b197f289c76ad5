import type { Party } from './partyRecords';

const ACCENTS = /[\u0300-\u036f]/g;
const ACCENTED = /[\u00c0-\u024f]/;

/** Compared as plain texts: a phone takes a second to sort some thousand names by its own language's rules. */
const keyOf = (name: string): string => {
  const plain = ACCENTED.test(name) ? name.normalize('NFD').replace(ACCENTS, '') : name;
  return plain.trim().toLowerCase();
};

/** Parties in the order of a telephone book, Hindi names after the others. */
export function byName(parties: readonly Party[]): Party[] {
  const keyed = parties.map((party) => ({ party, key: keyOf(party.name) }));
  return keyed
    .sort((one, other) => (one.key < other.key ? -1 : one.key > other.key ? 1 : 0))
    .map(({ party }) => party);
}
