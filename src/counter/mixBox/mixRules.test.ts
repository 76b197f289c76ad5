import { katli, looseKatli, regular } from '../../../tests/examples';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { mixLines } from '../../catalogue/pricing';
import {
  type MixKind,
  mixName,
  mixOptions,
  mixSummary,
  mixTotals,
  picksFromLines,
  piecesInBox,
} from './mixRules';

const CATEGORIES = [
  { id: 'all', name: 'All' },
  { id: '1', name: 'Mithai' },
  { id: '2', name: 'Sugar-Free Sweets' },
  { id: '3', name: 'Sugar Free Chikki' },
  { id: '4', name: 'Dry Fruits' },
  { id: '5', name: 'No Sugar' },
];

const premium = { ...regular, quality_name: 'Premium', price_per_kg: 660 };
/** A sweet without a pack that is small enough to be one piece. */
const product = (change: Partial<CatalogProduct> = {}): CatalogProduct => ({
  ...katli,
  qualities: [premium],
  packs: [],
  ...change,
});
const packs = (...grams: number[]) =>
  grams.map((weight_grams) => ({ pack_id: weight_grams, label: `${weight_grams}g`, weight_grams }));

test.each<[string, Partial<CatalogProduct>, object | null]>([
  ['a sweet', {}, { kind: 'sugar', name: 'Kaju Katli', pieceGrams: 25, piecePrice: 17 }],
  ['a sweet without sugar', { category_ids: ['1', '2'] }, { kind: 'no_sugar' }],
  ['a chikki before anything else', { category_ids: ['2', '3'] }, { kind: 'chikki' }],
  ['a chikki by its name alone', { name: 'Til CHIKKI', category_ids: ['4'] }, { kind: 'chikki' }],
  ['nuts', { category_ids: ['4'] }, null],
  ['a category that names no sweets', { category_ids: ['5'] }, null],
  ['goods without a category', { category_ids: [], category_id: 'all' }, null],
  ['goods by the piece', { is_weight: false }, null],
  [
    'the lightest small pack is a piece',
    { packs: packs(0, 100, 50, 30) },
    { pieceGrams: 30, piecePrice: 20 },
  ],
  ['large packs are none', { packs: packs(100, 250) }, { pieceGrams: 25 }],
  [
    'a piece with a fixed price',
    { packs: packs(30), variation_prices: [{ quality_id: 11, pack_id: 30, price: 22 }] },
    { piecePrice: 22 },
  ],
  [
    'a fixed price of nothing is none',
    { packs: packs(30), variation_prices: [{ quality_id: 11, pack_id: 30, price: 0 }] },
    { piecePrice: 20 },
  ],
  [
    'the one grade that has a rate',
    {
      qualities: [{ ...premium, id: 10, price_per_kg: 0 }, premium],
    },
    { key: '1:11', name: 'Kaju Katli · Premium' },
  ],
])('%s', (_, change, option) => {
  expect(mixOptions([product(change)], CATEGORIES)).toEqual(option ? [expect.objectContaining(option)] : []);
});

const OPTIONS = mixOptions(
  [
    product({ id: 4, name: 'Sugarless Barfi', category_ids: ['2'] }),
    product({ id: 3, name: 'Til Chikki', category_ids: ['3'] }),
    product(),
    product({ id: 2, name: 'Besan Ladoo', packs: packs(40) }),
  ],
  CATEGORIES,
);
const pick = (kind: MixKind, pcs = 1) => ({ option: OPTIONS.find((option) => option.kind === kind)!, pcs });

test('offers sweets first, then chikkis, then those without sugar', () => {
  expect(OPTIONS.map(({ product: { id } }) => id)).toEqual([1, 2, 3, 4]);
});

test.each<[MixKind[], string]>([
  [[], 'Mix Sweets'],
  [['sugar'], 'Mix Sweets'],
  [['no_sugar'], 'Mix No Sugar Sweets'],
  [['chikki'], 'Mix Chikkis'],
  [['sugar', 'no_sugar'], 'Mix Sweets (Sugar + No Sugar)'],
  [['chikki', 'no_sugar'], 'Mix No Sugar & Chikkis'],
  [['chikki', 'sugar'], 'Mix Sweets & Chikkis'],
  [['chikki', 'no_sugar', 'sugar'], 'Mix Sweets & Chikkis (All)'],
])('a box of %j is called %s', (kinds, name) => {
  expect(mixName(kinds.map((kind) => pick(kind)))).toBe(name);
});

test('a box from the bill has the same contents, without sweets that are no longer sold', () => {
  const picks = [
    { option: OPTIONS[0]!, pcs: 4 },
    { option: OPTIONS[1]!, pcs: 1 },
  ];
  expect(mixTotals(picks)).toEqual({ pcs: 5, grams: 140, amount: 4 * 17 + 26 });
  const lines = mixLines('mix_1', 'Mix Sweets', picks, 3);
  expect(mixSummary(lines)).toBe('Kaju Katli ×4, Besan Ladoo');
  expect(picksFromLines(lines, OPTIONS)).toEqual(picks);
  expect(picksFromLines(lines, OPTIONS.slice(1))).toEqual([picks[1]]);
});

test('reads lines from an older app version, which have no number of pieces', () => {
  const lines = [12, 2, 0].map((qty) => ({
    ...looseKatli,
    qty,
    mix_box_count: 3,
    product_name: `Sweet ${qty}`,
  }));
  expect(mixSummary(lines)).toBe('Sweet 12 ×4, Sweet 2');
  expect(piecesInBox(lines.slice(0, 2))).toBe(5);
});
