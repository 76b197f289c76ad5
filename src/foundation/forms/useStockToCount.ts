import { useState } from 'react';
import { clock } from '../../platform/clock';
import { useLiveData } from '../data/useLiveData';
import { compareWithRead, STOCK_REFRESH_MS, type StockRead, type TypedCount } from './stockCounts';

/** Compares the count in a form with each stock that is read while the form is open; `stock` was read last. */
export function useComparedCount(count: TypedCount, { books, readAt }: StockRead): TypedCount {
  const [last, setLast] = useState({ count, readAt });
  const isNew = last.count.reference !== count.reference;
  if (isNew || last.readAt !== readAt)
    setLast({ count: compareWithRead(isNew ? count : last.count, books, readAt), readAt });
  return last.count;
}

/** Keeps the stock current while somebody counts it, because goods may be sold meanwhile. */
export function useStockToCount(known: number, read: () => Promise<number | undefined>) {
  const readStock = async (): Promise<StockRead> => ({
    readAt: clock.now(),
    books: (await read()) ?? known,
  });
  const { data, error, reload } = useLiveData(readStock, STOCK_REFRESH_MS, true);
  return { ...(data ?? { books: known, readAt: 0 }), error, reload };
}
