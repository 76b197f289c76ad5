import { istDate, todayIST } from '../purchaseDates';
import { calcPurchaseTotals, isGramUnit, type TotalsInputLine, type TotalsOptions } from './purchaseTotals';

const line = (changes: Partial<TotalsInputLine> = {}): TotalsInputLine => ({
  qty: 1,
  price: 100,
  unit: 'Kg',
  gst: 0,
  discountAmount: 0,
  ...changes,
});

const BILL = [
  line({ qty: 1.5, price: 200, gst: 5 }),
  line({ qty: 750, price: 120, unit: 'gm', gst: 12, discountAmount: 10 }),
];
const CHARGES = { freight: 40, freightGst: 18, discount: 25 };

test('adds up a bill with rates before GST', () => {
  expect(calcPurchaseTotals(BILL, { taxMode: 'without', ...CHARGES })).toEqual({
    lines: [
      { taxable: 300, tax: 15, total: 315 },
      { taxable: 80, tax: 9.6, total: 89.6 },
    ],
    subtotal: 380,
    tax: 31.8,
    freight: 40,
    freightTax: 7.2,
    discount: 25,
    tds: 0,
    total: 427,
    roundOff: 0.2,
  });
});

test('adds up the same bill with rates that include GST', () => {
  expect(calcPurchaseTotals(BILL, { taxMode: 'with', ...CHARGES })).toEqual({
    lines: [
      { taxable: 285.71, tax: 14.29, total: 300 },
      { taxable: 71.43, tax: 8.57, total: 80 },
    ],
    subtotal: 357.14,
    tax: 28.96,
    freight: 33.9,
    freightTax: 6.1,
    discount: 25,
    tds: 0,
    total: 395,
    roundOff: 0,
  });
});

test.each<[string, TotalsInputLine[], Partial<TotalsOptions>, { total: number; tax: number }]>([
  [
    'every gram of something dear counts',
    [line({ qty: 25, unit: 'g', price: 280_000, gst: 5 }), line({ qty: 0.004, price: 280_000 })],
    {},
    { total: 8470, tax: 350 },
  ],
  ['a line goes below 0 for no discount', [line({ gst: 5, discountAmount: 120 })], {}, { total: 0, tax: 0 }],
  [
    'freight that was taken back has its GST too',
    [],
    { freight: -100, freightGst: 5 },
    { total: -105, tax: -5 },
  ],
  ['a discount may exceed the bill', [line()], { discount: 150 }, { total: -50, tax: 0 }],
  [
    'half a rupee falls to the side that the back office has it on',
    [line({ qty: 72.2, price: 1240, gst: 12, discountAmount: 16.78 })],
    { taxMode: 'with', freight: 214.47, freightGst: 5, discount: 96.09, tds: 5.1 },
    { total: 89_624, tax: 9600.7 },
  ],
  [
    'paise stay where they are wanted',
    [line({ price: 99.5 })],
    { tds: 2, roundOff: false },
    { total: 97.5, tax: 0 },
  ],
])('%s', (_name, lines, options, expected) => {
  expect(calcPurchaseTotals(lines, { taxMode: 'without', ...options })).toMatchObject(expected);
});

test('recognises all spellings of grams', () => {
  expect(['gram', ' GM ', 'g', 'gms', 'kilo', 'Kg', ''].map(isGramUnit)).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
});

describe('days in India', () => {
  beforeEach(() => jest.useFakeTimers({ now: new Date('2026-03-31T19:00:00Z') }));
  afterEach(() => jest.useRealTimers());

  test('start before the days in UTC', () => {
    expect([todayIST(), todayIST(-1), todayIST(1)]).toEqual(['2026-04-01', '2026-03-31', '2026-04-02']);
  });

  test.each([
    ['2026-03-31T20:00:00Z', '2026-04-01'],
    ['2026-04-01', '2026-04-01'],
    // A time without a zone is the back office's own, which is in India.
    ['2026-03-31 20:00:00', '2026-03-31'],
    ['some other day', 'some other'],
    [null, ''],
  ])('%s is on %s', (value, day) => expect(istDate(value)).toBe(day));
});
