import { useEffect, useEffectEvent } from 'react';
import { netStatus } from '../../foundation/requests/netStatus';
import { useLiveData } from '../../foundation/data/useLiveData';
import { fetchOrderDetails } from '../ordersClient';
import { loadQueuedStepsPatch } from '../steps/queuedSteps';

/** The same interval as the board's, because a customer may pay or cancel while the order is open. */
const POLL_MS = 15_000;

/** One order in full, refreshed while its page is open. */
export function useOrderDetail(orderId: number) {
  const live = useLiveData(() => fetchOrderDetails(orderId), POLL_MS, true, 'Could not load order details');

  const readAgain = useEffectEvent(live.reload);
  // Offline, the phone's copy is shown, which lacks a change whose response was lost. So load the order again once
  // the connection is back.
  useEffect(() => netStatus.onReconnect(() => void readAgain()), []);

  return {
    ...live,
    /** Loads the order again after a change. Steps queued on the phone show even if the back office does not answer. */
    async reload(): Promise<void> {
      const applyQueued = await loadQueuedStepsPatch();
      live.change((detail) => ({ ...detail, order: applyQueued(detail.order) }));
      await live.reload();
    },
  };
}
