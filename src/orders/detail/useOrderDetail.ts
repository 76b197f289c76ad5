import { useEffect, useEffectEvent, useState } from 'react';
import { keepSame } from '../../foundation/keepSame';
import { useNewestWins } from '../../foundation/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { netStatus } from '../../foundation/requests/netStatus';
import { fetchOrderDetails, type OrderDetail } from '../ordersClient';
import { queuedSteps } from '../steps/queuedSteps';

/** One order in full, as long as its sheet is open. What is shown outlives a load that fails. */
export function useOrderDetail(orderId: number) {
  const [detail, setDetail] = useState<OrderDetail | null>(null);
  const [error, setError] = useState('');
  const [loading, setLoading] = useState(true);
  const loads = useNewestWins();

  function load(): Promise<void> {
    const isNewest = loads.ask();
    const finish = (problem: string): void => {
      setError(problem);
      setLoading(false);
    };
    return fetchOrderDetails(orderId).then(
      (loaded) => {
        if (!isNewest()) return;
        // An address that is being typed stays as long as the order does.
        setDetail((shown) => keepSame(shown, loaded));
        finish('');
      },
      (reason: unknown) => {
        if (isNewest()) finish(reasonOf(reason, 'Could not load order details'));
      },
    );
  }

  const begin = useEffectEvent(load);
  useEffect(() => {
    void begin();
    // Until then the phone's copy was shown, also after a change of which only the answer got lost.
    return netStatus.subscribe((online) => online && void begin());
  }, []);

  return {
    detail,
    error,
    loading,
    async reload(): Promise<void> {
      setLoading(true);
      // A step that waits on the phone shows also when the back office has nothing to say.
      const waiting = await queuedSteps();
      setDetail((shown) => shown && { ...shown, order: waiting(shown.order) });
      return load();
    },
  };
}
