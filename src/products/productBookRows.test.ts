import {
  countProductBook,
  type ProductBookFilter,
  productBookRows,
  productSections,
} from './productBookRows';
import { parseProductList } from './productRecords';

const row = (id: number, name: string, category_id: number, more?: object) => ({
  id,
  name,
  category_id,
  main_stock: 20,
  ...more,
});
const { products, categories } = parseProductList({
  categories: [
    { id: 1, name: 'Sweets' },
    { id: 2, name: 'Namkeen' },
    { id: 3, name: 'Empty' },
  ],
  products: [
    row(11, 'Kaju Katli', 1, { category_name: 'Sweets', main_stock: 4 }),
    row(12, 'Sev', 2, { category_name: 'Namkeen', barcode: '8904321' }),
    row(13, 'Peda', 1, { category_name: 'Sweets' }),
    row(14, 'Kesar', 9),
  ],
});

const EVERYTHING: ProductBookFilter = { categoryId: 0, onlyLow: false, search: '' };
const shown = (filter: Partial<ProductBookFilter>) =>
  productSections(products, categories, { ...EVERYTHING, ...filter }).map((section) => [
    section.title,
    ...section.products.map(({ id }) => id),
  ]);

test.each<[Partial<ProductBookFilter>, ...(string | number)[][]]>([
  [{}, ['Sweets · 2', 11, 13], ['Namkeen · 1', 12], ['Uncategorised · 1', 14]],
  [{ categoryId: 1 }, ['Sweets · 2', 11, 13]],
  [{ categoryId: 9 }, ['Category · 1', 14]],
  [{ categoryId: 1, onlyLow: true }, ['Sweets · 1', 11]],
  [{ search: ' SWEE ' }, ['Results · 2', 11, 13]],
  [{ search: '0432' }, ['Results · 1', 12]],
  [{ search: 'ka', categoryId: 2 }],
])('%j shows', (filter, ...sections) => {
  expect(shown(filter)).toEqual(sections);
});

test('counts the products behind each category pill', () => {
  const { all, low, in: counts } = countProductBook(products);
  expect([all, low, counts.get(1), counts.get(3)]).toEqual([4, 1, 2, undefined]);
});

test('puts products side by side in rows, and each heading in a row of its own', () => {
  const rows = productBookRows(productSections(products, categories, EVERYTHING), 2);
  expect(rows.map((one) => one.products.map(({ id }) => id))).toEqual([[], [11, 13], [], [12], [], [14]]);
  expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
});
