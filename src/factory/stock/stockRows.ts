import { withWords } from '../../foundation/texts/wordSearch';
import { quantityIn, valueOr } from '../../foundation/texts/typed';
import type { Direction, StockCheckRow } from './factoryStock';
import type { GradeQty } from './transfers';

export type StockFilter = 'all' | 'factory' | 'minus';

export const isMinus = ({ shop, factory }: StockCheckRow): boolean => shop < 0 || factory < 0;

/** What the sheet lists: the factory's own stock stands first. */
export function stockRows(
  rows: readonly StockCheckRow[],
  filter: StockFilter,
  search: string,
): StockCheckRow[] {
  const found = withWords(rows, search, (row) =>
    [row.product_name, row.quality_name, row.category].join(' '),
  ).filter((row) => filter === 'all' || (filter === 'minus' ? isMinus(row) : row.factory !== 0));
  return [...found.filter(({ factory }) => factory !== 0), ...found.filter(({ factory }) => factory === 0)];
}

/** What somebody typed, by grade. */
export type TypedStock = Record<number, string>;

/** What is typed for each row, read in its unit. */
const readingsOf = (rows: readonly StockCheckRow[], typed: TypedStock) =>
  rows
    .filter(({ quality_id }) => typed[quality_id])
    .map((row) => ({ row, reading: quantityIn(row.unit)(typed[row.quality_id]!) }));

export const movedIn = (rows: readonly StockCheckRow[], typed: TypedStock): GradeQty[] =>
  readingsOf(rows, typed)
    .map(({ row, reading }) => ({ quality_id: row.quality_id, qty: valueOr(reading, 0) }))
    .filter(({ qty }) => qty > 0);

/** The first quantity that has to be asked about, also of a row that was scrolled away. */
export const unclearIn = (rows: readonly StockCheckRow[], typed: TypedStock) =>
  readingsOf(rows, typed).find(({ reading }) => reading.is === 'unclear');

/** Whether the side that sends has less than that. */
export const goesMinus = (row: StockCheckRow, direction: Direction, typed: string): boolean =>
  valueOr(quantityIn(row.unit)(typed), 0) > Math.max(0, direction === 'to_factory' ? row.shop : row.factory);
