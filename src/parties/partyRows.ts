import { each, type Work } from '../foundation/turns/inParts';
import { keepSame } from '../foundation/data/keepSame';
import type { Party } from './partyRecords';
import { meantBy, searchedOnce } from '../foundation/texts/wordSearch';

export const FILTERS = [
  { key: 'all', text: 'All' },
  { key: 'customers', text: 'Customers' },
  { key: 'suppliers', text: 'Suppliers' },
  { key: 'due', text: 'To Collect' },
  { key: 'payable', text: 'To Pay' },
  { key: 'advance', text: 'Advance' },
  { key: 'gst', text: 'GST' },
] as const;

export type PartyFilter = (typeof FILTERS)[number]['key'];

const isCustomer = ({ partyType }: Party): boolean => partyType === 'customer';

const KEEPS: Record<PartyFilter, (party: Party) => boolean> = {
  all: () => true,
  customers: isCustomer,
  suppliers: (party) => !isCustomer(party),
  due: (party) => isCustomer(party) && party.creditBalance > 0,
  payable: (party) => !isCustomer(party) && party.creditBalance > 0,
  advance: (party) => isCustomer(party) && party.creditBalance < 0,
  gst: ({ gstin }) => gstin !== '',
};

const searched = searchedOnce(({ name, mobile, city, gstin }: Party) => [name, mobile, city, gstin]);

export function findParties(parties: readonly Party[], filter: PartyFilter, search: string): Party[] {
  const isMeant = meantBy(search);
  return parties.filter((party) => KEEPS[filter](party) && isMeant(searched(party)));
}

/** The letter under which a name stands. The book sorts names without the blanks before them, too. */
export function titleOf({ name }: Party): string {
  const first = name.trimStart().charAt(0).toUpperCase();
  return first >= 'A' && first <= 'Z' ? first : '#';
}

type Heading = { title: string; key: string };
export type PartyRow = Party | Heading;

export const isHeading = (row: PartyRow): row is Heading => 'title' in row;

/** The two books number their parties each for itself. */
export const rowKey = (row: PartyRow): string | number =>
  isHeading(row) ? row.key : row.partyType === 'supplier' ? -row.id : row.id;

/** Puts a party under its letter. Names in other scripts come last, so "#" may stand twice. */
function add(rows: PartyRow[], party: Party): void {
  const title = titleOf(party);
  const last = rows.at(-1);
  if (!last || isHeading(last) || titleOf(last) !== title)
    rows.push({ title, key: `${title} ${rowKey(party)}` });
  rows.push(party);
}

export function rowsOf(parties: readonly Party[]): PartyRow[] {
  const rows: PartyRow[] = [];
  for (const party of parties) add(rows, party);
  return rows;
}

/** The parties with all that the page shows of them at a touch. */
export type PartyBook = {
  parties: readonly Party[];
  /** What each filter keeps, and how many that are. */
  rows: Record<PartyFilter, PartyRow[]>;
  counts: Record<PartyFilter, number>;
  /** What customers owe, and what suppliers get. */
  toCollect: number;
  toPay: number;
};

const forEachFilter = <T>(make: () => T): Record<PartyFilter, T> =>
  Object.fromEntries(FILTERS.map(({ key }) => [key, make()])) as Record<PartyFilter, T>;

export const EMPTY_BOOK: PartyBook = {
  parties: [],
  rows: forEachFilter(() => []),
  counts: forEachFilter(() => 0),
  toCollect: 0,
  toPay: 0,
};

/** Makes a book of fresh parties, to be done in parts. Who has not changed stays the same object and is not drawn again. */
export function* openBook(fresh: readonly Party[], before: PartyBook = EMPTY_BOOK): Work<PartyBook> {
  const known = new Map(before.parties.map((party) => [rowKey(party), party]));
  const rows = forEachFilter((): PartyRow[] => []);
  const counts = forEachFilter(() => 0);
  let toCollect = 0;
  let toPay = 0;
  const parties = yield* each(fresh, (one) => {
    const party = keepSame(known.get(rowKey(one)), one);
    // Thousands of names take a moment: it must not be the first keystroke's.
    searched(party);
    for (const { key } of FILTERS) {
      if (!KEEPS[key](party)) continue;
      add(rows[key], party);
      counts[key]++;
    }
    if (KEEPS.due(party)) toCollect += party.creditBalance;
    if (KEEPS.payable(party)) toPay += party.creditBalance;
    return party;
  });
  return { parties, rows, counts, toCollect, toPay };
}

/** The first letters of a name's first and last word; of a single word its first two, or as many as wanted. */
export function initialsOf(name: string, ofOneWord = 2): string {
  const words = name.trim().split(/\s+/);
  const letters =
    words.length > 1
      ? [words[0], words.at(-1)].map((word) => [...word!][0])
      : [...words[0]!].slice(0, ofOneWord);
  return letters.join('').toUpperCase() || '?';
}
