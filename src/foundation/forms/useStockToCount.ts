import { useState } from 'react';
import { useLiveData } from '../data/useLiveData';
import { STOCK_REFRESH_MS } from './stockCounts';

/** The first stock that arrives. Counts that were typed before are compared with it. */
export function useArrivedStock(stock: number | undefined): number | undefined {
  const [arrived, setArrived] = useState(stock);
  if (arrived === undefined && stock !== undefined) setArrived(stock);
  return arrived;
}

/** Keeps the stock current while somebody counts it, because goods may be sold meanwhile. */
export function useStockToCount(known: number, read: () => Promise<number | undefined>) {
  const stock = useLiveData(read, STOCK_REFRESH_MS, true).data ?? undefined;
  return { stock: stock ?? known, arrived: useArrivedStock(stock) };
}
