import { newTypedCount } from '../../foundation/forms/stockCounts';
import { parseProductList } from '../productRecords';
import {
  countDifference,
  countTallyViews,
  differsFromStock,
  filterTallyRows,
  matchesStock,
  tallyRowsOf,
} from './tallyRows';

const grade = (id: number, stock_kg: number) => ({ id, quality_name: 'Regular', stock_kg });
const { products } = parseProductList({
  products: [
    { id: 1, name: 'Kaju Katli', category_id: 1, qualities: [grade(11, 5), grade(12, 2.5), grade(0, 1)] },
    { id: 2, name: 'Sev', category_id: 2, qualities: [grade(21, 0)] },
    { id: -5, name: 'Not sent yet', qualities: [grade(31, 1)] },
  ],
});
const rows = tallyRowsOf(products);

test.each([
  [undefined, null, false, false],
  [' ', null, false, false],
  ['-1', null, false, false],
  ['kg', null, false, false],
  ['5', 0, false, true],
  ['5.0004', 0, false, true],
  ['5.001', 0.001, true, false],
  ['4.8', -0.2, true, false],
  ['0', -5, true, false],
])('a count of %p against 5 kg', (text, difference, changed, matched) => {
  const row = rows.get(11)!;
  expect([countDifference(row, text), differsFromStock(row, text), matchesStock(row, text)]).toEqual([
    difference,
    changed,
    matched,
  ]);
});

test('filters the rows by view, category and search', () => {
  const mark = { counted: 2.5, diff: 0, time: '10:15', queued: false };
  const day = { typed: { 11: newTypedCount('4', 5) }, done: { 12: mark } };
  const shown = (filter: object) =>
    filterTallyRows(rows, day, { view: 'all', categoryId: 0, search: '', ...filter }).map(
      ({ gradeId }) => gradeId,
    );
  expect([
    shown({}),
    shown({ view: 'open' }),
    shown({ view: 'changed' }),
    shown({ view: 'counted' }),
    shown({ categoryId: 1 }),
    shown({ search: 'SEV ' }),
  ]).toEqual([[11, 12, 21], [21], [11], [12], [11, 12], [21]]);
  expect(countTallyViews(rows, day)).toEqual({ all: 3, open: 1, changed: 1, counted: 1 });
});
