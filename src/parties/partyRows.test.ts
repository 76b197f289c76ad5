import { runInSlices } from '../foundation/turns/runInSlices';
import { partyBalanceText } from './balance';
import { mapParty, mapSupplier, type Party } from './partyRecords';
import { buildPartyBook, findParties, groupPartiesByLetter, initialsOf, partyRowKey } from './partyRows';

const customer = (id: number, name: string, credit_balance = 0, more: object = {}): Party =>
  mapParty({ id, name, credit_balance, ...more });
const supplier = (id: number, name: string, balance = 0): Party => mapSupplier({ id, name, balance });

const book = [
  customer(1, '24-7 Hotel', 1500, { gstin: '27AAPFS4821K1ZP' }),
  customer(2, 'Asha Kale', -500, { mobile: '+91 98220-07919', city: 'Satara' }),
  supplier(2, 'Asha Traders', 90_000),
  customer(3, 'Bharat Lodha', 250),
  supplier(4, 'Élan Boxes', -500),
  customer(5, 'रमेश गुप्ता'),
];

test('a party book has totals and rows for each filter, and reuses unchanged parties', async () => {
  const opened = await runInSlices(buildPartyBook(book));
  expect(opened).toMatchObject({
    counts: { all: 6, customers: 4, suppliers: 2, due: 2, payable: 1, advance: 1, gst: 1 },
    toCollect: 1750,
    toPay: 90_000,
  });
  expect(opened.rows.suppliers).toEqual(groupPartiesByLetter([book[2]!, book[4]!]));
  const again = book.map((party) => ({
    ...party,
    city: party.name === 'Bharat Lodha' ? 'Satara' : party.city,
  }));
  const { parties } = await runInSlices(buildPartyBook(again, opened));
  expect(parties.map((party, nth) => party === book[nth])).toEqual([true, true, true, false, true, true]);
});

test.each([
  ['ASHA', 'all', [1, 2]],
  ['asha', 'suppliers', [2]],
  ['satara', 'all', [1]],
  ['98220 079', 'all', [1]],
  ['+91 98220 07919', 'all', [1]],
  ['27aap', 'due', [0]],
  ['24-7', 'all', [0]],
  ['गुप्ता', 'all', [5]],
  ['gupta', 'all', [5]],
  [' ', 'advance', [1]],
] as const)('search for "%s" with the filter %s', (search, filter, found) => {
  expect(findParties(book, filter, search).map((party) => book.indexOf(party))).toEqual(found);
});

test('a space before a name does not put it under another letter', () => {
  const rows = groupPartiesByLetter([customer(1, 'Ramesh'), customer(2, ' Ravi'), customer(3, 'Rekha')]);
  expect(rows.flatMap((row) => ('title' in row ? row.title : []))).toEqual(['R']);
});

test('parties are grouped by first letter, and a customer and a supplier with the same id have different keys', () => {
  const rows = groupPartiesByLetter(book);
  expect(rows.map((row) => ('title' in row ? row.title : row.name))).toEqual([
    '#',
    '24-7 Hotel',
    'A',
    'Asha Kale',
    'Asha Traders',
    'B',
    'Bharat Lodha',
    '#',
    'Élan Boxes',
    'रमेश गुप्ता',
  ]);
  expect(new Set(rows.map(partyRowKey)).size).toBe(rows.length);
});

test.each([
  ['  Asha  Rani Kale ', 2, 'AK'],
  ['asha', 2, 'AS'],
  ['asha', 1, 'A'],
  ['', 2, '?'],
  ['रमेश गुप्ता', 2, 'रग'],
])('the initials of "%s", with %d letters for a single word, are %s', (name, ofOneWord, initials) => {
  expect(initialsOf(name, ofOneWord)).toBe(initials);
});

test.each([
  [book[0], '₹1,500', 'To Collect'],
  [book[1], '₹500', 'Advance'],
  [book[2], '₹90,000', 'To Pay'],
  [book[4], '₹500', 'Advance Paid'],
  [book[5], '₹0', 'Settled'],
])('balance text of party %#', (party, amount, caption) => {
  expect(partyBalanceText(party!)).toMatchObject({ amount, caption });
});
