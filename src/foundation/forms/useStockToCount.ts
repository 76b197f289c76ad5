import { useState } from 'react';
import { useLiveData } from '../data/useLiveData';
import { compareWithArrived, STOCK_REFRESH_MS, type TypedCount } from './stockCounts';

/** The first stock that arrives. Counts that were typed before are compared with it. */
export function useArrivedStock(stock: number | undefined): number | undefined {
  const [arrived, setArrived] = useState(stock);
  if (arrived === undefined && stock !== undefined) setArrived(stock);
  return arrived;
}

/**
 * Compares a count with the stock that `arrived` after it was typed. A restored count, which was typed before the sheet was
 * opened, stays as it is, because goods may have been sold since.
 */
export function useComparedCount(count: TypedCount, arrived: number | undefined): TypedCount {
  const [restored] = useState(count.reference);
  return count.reference === restored ? { ...count, hasOldBooks: false } : compareWithArrived(count, arrived);
}

/** Keeps the stock current while somebody counts it, because goods may be sold meanwhile. */
export function useStockToCount(known: number, read: () => Promise<number | undefined>) {
  const stock = useLiveData(read, STOCK_REFRESH_MS, true).data ?? undefined;
  return { stock: stock ?? known, arrived: useArrivedStock(stock) };
}
