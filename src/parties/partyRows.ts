import { digitsOf } from '../foundation/mobile';
import type { Party } from './partyRecords';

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

export type BookCounts = Record<PartyFilter, number> & { toCollect: number; toPay: number };

/** How many parties each filter keeps, and what customers owe and suppliers get. */
export function countParties(parties: readonly Party[]): BookCounts {
  const counts = { all: 0, customers: 0, suppliers: 0, due: 0, payable: 0, advance: 0, gst: 0 };
  let toCollect = 0;
  let toPay = 0;
  for (const party of parties) {
    for (const { key } of FILTERS) if (KEEPS[key](party)) counts[key]++;
    if (KEEPS.due(party)) toCollect += party.creditBalance;
    if (KEEPS.payable(party)) toPay += party.creditBalance;
  }
  return { ...counts, toCollect, toPay };
}

const searchTexts = new WeakMap<Party, string>();

/** All that a party is found by. It is put together once, not with each keystroke. */
function searchText(party: Party): string {
  const known = searchTexts.get(party);
  if (known !== undefined) return known;
  const { name, mobile, city, gstin } = party;
  const text = [name, mobile, digitsOf(mobile), city, gstin].join('\n').toLowerCase();
  searchTexts.set(party, text);
  return text;
}

export function findParties(parties: readonly Party[], filter: PartyFilter, search: string): Party[] {
  const typed = search.trim().toLowerCase();
  // A number is typed with blanks or without.
  const wanted = /^[\d\s+-]+$/.test(typed) ? digitsOf(typed) : typed;
  return parties.filter((party) => KEEPS[filter](party) && (!wanted || searchText(party).includes(wanted)));
}

/** The letter under which a name stands. */
export function titleOf({ name }: Party): string {
  const first = name.charAt(0).toUpperCase();
  return first >= 'A' && first <= 'Z' ? first : '#';
}

export type Heading = { title: string; key: string };
export type PartyRow = Party | Heading;

export const isHeading = (row: PartyRow): row is Heading => 'title' in row;

/** The two books number their parties each for itself. */
export const rowKey = (row: PartyRow): string | number =>
  isHeading(row) ? row.key : row.partyType === 'supplier' ? -row.id : row.id;

/** The parties under the letters that they begin with. Names in other scripts come last, so "#" may stand twice. */
export function rowsOf(parties: readonly Party[]): PartyRow[] {
  const rows: PartyRow[] = [];
  let last = '';
  for (const party of parties) {
    const title = titleOf(party);
    if (title !== last) rows.push({ title, key: `${title} ${rowKey(party)}` });
    last = title;
    rows.push(party);
  }
  return rows;
}

/** The first letters of a name's first and last word; of a single word its first two. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const letters =
    words.length > 1 ? [words[0], words.at(-1)].map((word) => [...word!][0]) : [...words[0]!].slice(0, 2);
  return letters.join('').toUpperCase() || '?';
}
