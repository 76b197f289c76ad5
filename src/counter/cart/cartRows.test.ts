import { katli, looseKatli, regular } from '../../../tests/examples';
import type { CartLine } from '../../foundation/records/saleRecords';
import { cartLineOf } from '../../catalogue/pricing';
import { cartWeightGrams, findProducts, groupCart } from './cartGroups';
import { describeCartLine } from './CartItemRow';

const line = (change: Partial<CartLine> = {}): CartLine => ({
  ...looseKatli,
  quality_name: 'Premium',
  ...change,
});
const packs = (change: Partial<CartLine> = {}) =>
  line({ pack_id: 2, pack_label: '2×500g', pack_weight: 500, qty: 2, grams: 1000, ...change });

test.each<[string, CartLine]>([
  ['Premium · 250 gm · ₹1,200/kg', line()],
  ['1.25 kg · ₹1,200/kg', line({ quality_name: 'STANDARD', grams: 1250 })],
  ['Regular Plus · 2 kg · ₹1,200/kg', line({ quality_name: 'Regular Plus', grams: 2000 })],
  ['Premium · 2×500g · ₹1,200/kg', packs()],
  ['Premium · 1×500g · ₹1,200/kg', packs({ qty: 1, pack_label: '500g' })],
  ['Premium · 2×250 gm · ₹1,200/kg', packs({ pack_label: '', pack_weight: 250 })],
  ['Premium · 250 gm · ₹1,100/kg ✎', line({ rate_override: 1100 })],
  [
    '250 gm · ₹1,100/kg ✎',
    cartLineOf('1', { product: katli, grade: regular, grams: 250, qty: 1, customRate: 1100 }),
  ],
  ['Premium · 250 gm · ₹1,200.4/kg ✎', line({ rate_override: 1200.4 })],
  ['Premium · 3 Pcs · ₹40/Pcs', line({ is_weight: false, unit: '', grams: 3000, rate_per_kg: 40 })],
])('%s', (text, item) => expect(describeCartLine(item)).toBe(text));

test('a mix box is one row, at the position of its first line', () => {
  const [katli, peda, roll, barfi] = ['a', 'b', 'c', 'd'].map((line_id, index) =>
    line({ line_id, mix_id: index % 2 ? 'mix_1' : undefined }),
  );
  expect(groupCart([katli!, peda!, roll!, barfi!])).toEqual([
    { kind: 'line', item: katli },
    { kind: 'mix', mixId: 'mix_1', lines: [peda, barfi] },
    { kind: 'line', item: roll },
  ]);
});

test('pieces do not count towards the weight', () => {
  expect(cartWeightGrams([line(), line({ is_weight: false, grams: 3000 })])).toBe(250);
});

test('the search finds up to eight products and counts their lines outside mix boxes', () => {
  const products = Array.from({ length: 12 }, (_, id) => ({ ...katli, id, name: `Kaju ${id}` }));
  const cart = [line(), line({ quality_id: 2 }), line({ mix_id: 'mix_1' })];
  const found = findProducts(products, ' KAJU ', cart);
  expect(found).toHaveLength(8);
  expect(found.filter(({ inCart }) => inCart).map(({ product, inCart }) => [product.id, inCart])).toEqual([
    [1, 2],
  ]);
  expect(findProducts(products, '  ', cart)).toEqual([]);
});
