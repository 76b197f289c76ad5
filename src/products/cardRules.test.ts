import {
  barcodeButtonText,
  isLowStock,
  isSinglePiece,
  productCardPrices,
  stockLevel,
  templatePrice,
} from './cardRules';
import { parseProductDetail, parseProductList, type ProductRecord } from './productRecords';

/** A product that has the given fields, and defaults for the others. */
const product = (row: object): ProductRecord =>
  parseProductList({ products: [{ id: 1, ...row }] }).products[0]!;

test.each([
  [0, 'Out of Stock', '#EF4444', true],
  [-2, 'Out of Stock', '#EF4444', true],
  [10, '10.00 Kg', '#F59E0B', true],
  [10.01, '10.01 Kg', '#10B981', false],
])('%f kg of stock', (main_stock, text, color, low) => {
  const shown = product({ main_stock });
  expect([stockLevel(shown), isLowStock(shown)]).toEqual([{ text, color }, low]);
});

test.each([
  ['the lowest rate and cost', [{ price_per_kg: 500, avg_cost: 400 }, { price_per_kg: 900 }], 500, 400, 20],
  ['no cost', [{ price_per_kg: 500 }], 500, 0, 0],
  ['no rate', [{ price_per_kg: 0, avg_cost: 50 }], 0, 50, 0],
])('money with %s', (_name, qualities, rate, cost, margin) => {
  expect(productCardPrices(product({ qualities }))).toEqual({ rate, cost, margin, piece: 0 });
});

test('one piece is priced by its weight', () => {
  const templates = [{ weight: '250 gm' }, { weight: '25g pcs' }];
  expect(productCardPrices(product({ qualities: [{ price_per_kg: 800 }], templates })).piece).toBe(20);
  const single = (weight: string, unit = 'Box') => isSinglePiece({ weight, unit, extra: 0 });
  expect([single('1 pc (20g)'), single('30g', 'pcs'), single('1 Piece')]).toEqual([true, true, true]);
  expect([single('6 pcs'), single('12pcs', 'Pcs'), single('Special')]).toEqual([false, false, false]);
});

const bound = (count: number) => Array.from({ length: count }, (_, nth) => ({ barcode: `89${nth}` }));
test.each([
  [{ barcode: '8904321' }, '8904321'],
  [{ barcode: '8904321', batches: bound(1) }, '8904321'],
  [{ barcode: '8904321', batches: bound(3) }, '8904321 (+3)'],
  [{ batches: bound(1) }, '1 Pack Barcode'],
  [{ batches: [{ barcode: '' }], variations: bound(2) }, '2 Pack Barcodes'],
  [{}, ''],
])('barcode button for %j', (row, label) => {
  expect(barcodeButtonText(product(row))).toBe(label);
});

test('a pack costs its fixed price, otherwise its contents plus the packing charge', () => {
  const detail = parseProductDetail({
    product: { unit: 'Kg' },
    qualities: [],
    variations: [
      { label: ' 250 GM', price: 215 },
      { label: '500 gm', price: 0 },
    ],
  });
  const price = (weight: string) =>
    templatePrice({ weight, unit: 'Box', extra: 10 }, detail.variations, 800, detail.product);
  expect([price('250 gm'), price('500 gm')]).toEqual([215, 410]);
});
