import { useLiveData } from '../../foundation/data/useLiveData';
import { fetchOrders } from '../ordersClient';
import type { StepResult } from '../steps/orderSteps';
import { loadQueuedStepsPatch } from '../steps/queuedSteps';
import { useReloadOnOrderNews } from '../useReloadOnOrderNews';
import { clock } from '../../platform/clock';

const POLL_MS = 15_000;
const RUSH_POLL_MS = 8000;
const MOST_ORDERS = 100;

const readOrders = () => fetchOrders({ limit: MOST_ORDERS });

/** The shop's current orders, refreshed regularly. Changes that staff make on the board show at once. */
export function useLiveOrders(rush: boolean, active: boolean) {
  const live = useLiveData(readOrders, rush ? RUSH_POLL_MS : POLL_MS, active);
  const { data, error, refreshing, reload, refresh, change } = live;
  useReloadOnOrderNews(active, reload);

  async function stepped({ queued }: StepResult): Promise<void> {
    if (queued) {
      const applyQueued = await loadQueuedStepsPatch();
      change((orders) => orders.map(applyQueued));
    }
    await reload();
  }

  const pinAsked = (orderId: number): void =>
    change((orders) =>
      orders.map((order) =>
        order.id === orderId
          ? { ...order, location_requested_at: new Date(clock.now()).toISOString() }
          : order,
      ),
    );

  return { orders: data, error, refreshing, reload, refresh, stepped, pinAsked };
}
