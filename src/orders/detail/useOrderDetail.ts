import { useEffect, useEffectEvent } from 'react';
import { netStatus } from '../../foundation/requests/netStatus';
import { useLiveData } from '../../foundation/data/useLiveData';
import { fetchOrderDetails } from '../ordersClient';
import { queuedSteps } from '../steps/queuedSteps';

/** As often as the board beneath: a customer may pay or cancel while somebody still reads. */
const POLL_MS = 15_000;

/** One order in full, as long as its sheet is open. */
export function useOrderDetail(orderId: number) {
  const live = useLiveData(() => fetchOrderDetails(orderId), POLL_MS, true, 'Could not load order details');

  const readAgain = useEffectEvent(live.reload);
  // Until then the phone's copy was shown, also after a change of which only the answer got lost.
  useEffect(() => netStatus.onReturn(() => void readAgain()), []);

  return {
    ...live,
    /** After a change. A step that waits on the phone shows also when the back office has nothing to say. */
    async reload(): Promise<void> {
      const waiting = await queuedSteps();
      live.change((detail) => ({ ...detail, order: waiting(detail.order) }));
      await live.reload();
    },
  };
}
