import type { BoundCode, PackVariation } from '../productRecords';
import {
  gradeBarcode,
  packBarcode,
  type ProductBarcodes,
  shownProductBarcode,
  withAssignedBarcode,
} from './boundCodes';

const pack = (id: number, barcode = ''): PackVariation => ({
  id,
  barcode,
  quality_id: 11,
  pack_id: id,
  label: `${id * 250}g`,
  weight_grams: id * 250,
  price: 0,
  cost_price: 0,
});
const code = (barcode: string, variation_id = 0, quality_id = 11): BoundCode => ({
  barcode,
  variation_id,
  quality_id,
});
const codes = (variations: PackVariation[], batches: BoundCode[], master = ''): ProductBarcodes => ({
  variations,
  batches,
  master,
  qualities: [],
});

test.each<[string, ProductBarcodes, string[]]>([
  ['each pack its own', codes([pack(1), pack(2)], [code('A', 1), code('B', 2)]), ['A', 'B']],
  ['one bound pack leaves the others without', codes([pack(1), pack(2)], [code('A', 1)]), ['A', '']],
  ['no pack is named among several', codes([pack(1, 'C'), pack(2)], [code('A'), code('B')]), ['C', '']],
  ['a single pack takes the only code, whatever it names', codes([pack(1)], [code('A', 7, 99)]), ['A']],
  ['a single pack takes that of its grade', codes([pack(1)], [code('A', 7, 99), code('B', 8)]), ['B']],
])('packs: %s', (_name, all, expected) => {
  expect(all.variations.map((one) => packBarcode(one, all))).toEqual(expected);
});

test('a loose grade has the barcode that is bound to no pack', () => {
  const grade = { id: 11, quality_name: '', price_per_kg: 0, stock_kg: 0, avg_cost: 0 };
  expect(gradeBarcode(grade, codes([], [code('A', 1), code('B')]))).toBe('B');
  expect(gradeBarcode(grade, codes([], [code('A', 1)]))).toBe('');
});

test('a new barcode replaces the old one, and an empty one removes it', () => {
  const to = { variation_id: 1, quality_id: 11 };
  const target = { label: '', code: '', to };
  const before = codes([pack(1, 'OLD'), pack(2)], [code('OLD', 1), code('LOOSE')], 'EAN');
  const after = withAssignedBarcode(before, target, 'NEW');
  expect(after.variations.map((one) => packBarcode(one, after))).toEqual(['NEW', '']);
  const gone = withAssignedBarcode(after, target, '');
  expect([gone.batches, packBarcode(gone.variations[0]!, gone), shownProductBarcode(gone)]).toEqual([
    [code('LOOSE')],
    '',
    'EAN',
  ]);
  expect(shownProductBarcode(withAssignedBarcode(gone, { label: '', code: 'EAN' }, ''))).toBe('LOOSE');
});

test('the barcode of a product with a single pack is that of the pack too', () => {
  const bind = (...packs: PackVariation[]) => {
    const after = withAssignedBarcode(codes(packs, []), { label: '', code: '' }, 'EAN');
    return after.variations.map((one) => packBarcode(one, after));
  };
  expect([bind(pack(1)), bind(pack(1), pack(2))]).toEqual([['EAN'], ['', '']]);
});
