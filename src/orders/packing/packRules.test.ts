import { half, katli, modak, quarter, regular, special } from '../../../tests/examples';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { PackingLine, PackingOrder } from './packingBoard';
import { type BagTicks, isLinePicked, matchScannedPack, pickGroups, unitsOf } from './packRules';

const line: PackingLine = {
  id: 1,
  product_id: 1,
  product_name: 'Kaju Katli',
  quality_id: 11,
  quality_name: 'Regular',
  weight_grams: 500,
  weight_label: '500g',
  qty: 3,
  amount: 1950,
  image_url: null,
};
const order = { id: 7, lines: [line] } as PackingOrder;

test.each([
  [3, 3],
  [2.0004, 2],
  [2.5, 1],
  [0.3, 1],
  [0, 1],
])('a quantity of %d is %d packs to pick', (qty, units) => {
  expect(unitsOf({ qty })).toBe(units);
});

/** What the scanner returns for a label with this grade and pack. Without `packId`, the label names no pack. */
const labelled = (gradeId: number, packId?: number): CatalogProduct => ({
  ...katli,
  qualities: [regular, special].map((grade) => ({ ...grade, is_default: grade.id === gradeId })),
  packs: [quarter, half].map((pack) => ({ ...pack, is_default: pack.pack_id === packId })),
});

const loose = { ...line, id: 2, weight_grams: 0, weight_label: '', qty: 1 };
const better = { ...line, id: 3, quality_id: 12, quality_name: 'Special', qty: 1 };

test.each<[string, CatalogProduct, PackingLine[], BagTicks, string]>([
  ['its first pack', labelled(11, 2), [line], {}, '✓ Kaju Katli 500g — 1/3'],
  ['one more', labelled(11, 2), [line], { 1: 2 }, '✓ Kaju Katli 500g — 3/3'],
  ['one too many', labelled(11, 2), [line], { 1: 3 }, 'Kaju Katli pehle hi poora ho gaya'],
  [
    'the next line of the kind',
    labelled(11, 2),
    [line, { ...line, id: 4 }],
    { 1: 3 },
    '✓ Kaju Katli 500g — 1/3',
  ],
  ['another product', modak, [line], {}, '✗ Modak is order mein nahi hai'],
  [
    'another pack',
    labelled(11, 1),
    [line, better],
    {},
    '✗ Galat grade / pack — chahiye Regular 500g, Special 500g',
  ],
  ['a grade without a pack', labelled(12), [line, better], {}, '✓ Kaju Katli 500g — 1/1'],
  ['any pack for loose goods', labelled(11, 1), [loose], {}, '✓ Kaju Katli  — 1/1'],
])('scanning %s', (_, product, lines, ticks, text) => {
  expect(matchScannedPack({ ...order, lines }, ticks, product).text).toBe(text);
});

test('an item counts as done if its quantity was reduced after it was picked', () => {
  expect(isLinePicked({ ...line, qty: 2 }, { 1: 3 })).toBe(true);
  expect(
    matchScannedPack({ ...order, lines: [{ ...line, qty: 2 }] }, { 1: 3 }, labelled(11, 1)).line,
  ).toBeNull();
  expect(isLinePicked(line, undefined)).toBe(false);
});

test('the pick list adds up the same pack over all orders', () => {
  const badam = { ...line, id: 9, quality_id: 90, product_name: 'Badam', qty: 1 };
  const orders = [
    { ...order, lines: [line, badam] },
    { ...order, id: 8, lines: [{ ...line, id: 5, qty: 2 }] },
  ];
  const found = pickGroups(orders, { 7: { 1: 1, 9: 1 } });
  expect(found.map(({ line: { product_name }, total, left }) => [product_name, total, left])).toEqual([
    ['Kaju Katli', 5, 4],
    ['Badam', 1, 0],
  ]);
  expect(found[0]?.orders).toEqual([
    { id: 7, units: 3 },
    { id: 8, units: 2 },
  ]);
});
