import { typedQuantity } from '../../foundation/texts/numbers';
import { withWords } from '../../foundation/texts/wordSearch';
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

export const movedIn = (typed: TypedStock): GradeQty[] =>
  Object.entries(typed)
    .map(([id, text]) => ({ quality_id: Number(id), qty: typedQuantity(text) }))
    .filter(({ qty }) => qty > 0);

/** Whether the side that sends has less than that. */
export const goesMinus = (row: StockCheckRow, direction: Direction, typed: string): boolean =>
  typedQuantity(typed) > Math.max(0, direction === 'to_factory' ? row.shop : row.factory);
