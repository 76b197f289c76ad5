import { useLiveData } from '../../foundation/data/useLiveData';
import { tell } from '../../foundation/alerts/alertStore';
import { haptics } from '../../platform/haptics';
import { fetchOrderDetails } from '../ordersClient';
import { queuedSteps } from '../steps/queuedSteps';
import { useOrderNews } from '../useOrderNews';
import { fetchPackingBoard } from './packingBoard';
import { keepTicksOf } from './packTicks';

const POLL_MS = 15_000;

/** Its goods are in the bag already, and the next order has slid into its place. */
async function tellIfCancelled(orderId: number): Promise<void> {
  const found = await fetchOrderDetails(orderId).catch(() => null);
  if (found?.order.status !== 'cancelled') return;
  haptics.warning();
  tell(`Order #${orderId} cancel ho gaya`, 'Bag ka saman wapas rakh dijiye.');
}

async function readBoard(): ReturnType<typeof fetchPackingBoard> {
  const board = await fetchPackingBoard();
  if (!board.fromCache)
    for (const id of keepTicksOf(board.orders.map((order) => order.id))) void tellIfCancelled(id);
  return board;
}

/** The packers' board, read again and again while it is in front. */
export function usePackingBoard(active: boolean) {
  const live = useLiveData(readBoard, POLL_MS, active, 'Orders load nahi hue');
  const { data: board, error, refreshing, refresh } = live;
  useOrderNews(active, live.reload);

  /** After a step. One that waits on the phone shows also when the back office has nothing to say. */
  async function reload(): Promise<void> {
    const waiting = await queuedSteps();
    live.change((shown) => ({ ...shown, orders: shown.orders.map((order) => waiting(order)) }));
    await live.reload();
  }

  return {
    orders: board?.orders ?? [],
    isSaved: board?.fromCache ?? false,
    isLoading: !board && (!error || refreshing),
    error: refreshing ? '' : error,
    refreshing,
    reload,
    refresh,
  };
}

export type PackingBoard = ReturnType<typeof usePackingBoard>;
