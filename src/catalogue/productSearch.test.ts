import { katli, regular } from '../../tests/examples';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { filterProducts } from './productSearch';

const product = (id: number, name: string, more: Partial<CatalogProduct> = {}): CatalogProduct => ({
  ...katli,
  id,
  name,
  ...more,
});
const grade = (quality_name: string) => ({ ...regular, quality_name });
const goods = [
  product(1, 'Kaju Katli', {
    hindi_name: 'काजू कतली',
    sales_count: 5,
    qualities: [grade('Premium'), grade('250 Special')],
  }),
  product(2, 'Badam (Almonds)', {
    barcode: '8904321001',
    category_id: '5',
    category_ids: ['5', '1'],
    sales_count: 9,
  }),
  product(3, 'Soan-Papdi', { category_id: 'all', category_ids: [] }),
  ...Array.from({ length: 12 }, (_, nth) =>
    product(10 + nth, `Box ${nth}`, { category_id: '6', sales_count: 2 }),
  ),
];
const ids = (category: string, query = ''): unknown[] =>
  filterProducts(goods, category, query).map(({ id }) => id);

test.each([
  ['kaju katli 250', [1]],
  ['katli kaju', [1]],
  ['KAJUKATLI', [1]],
  ['jukat', [1]],
  ['कतली', [1]],
  ['8904321', [2]],
  ['almonds badam', [2]],
  ['soan papdi', [3]],
  ['soanpapdi', [3]],
  ['katli badam', []],
])('"%s" finds %j in any category', (query, found) => expect(ids('6', query)).toEqual(found));

test('categories', () => {
  expect(ids('1')).toEqual([1]);
  expect(ids('5', '  ')).toEqual([2]);
  expect(filterProducts(goods, 'all', '')).toBe(goods);
  expect(ids('1', '!?')).toHaveLength(goods.length);
  expect(ids('most_sold')).toEqual([2, 1, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19]);
});
