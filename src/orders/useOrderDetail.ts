import { useEffect, useEffectEvent, useState } from 'react';
import { showInAppAlert } from '../foundation/alerts/alertStore';
import { useNewestWins } from '../foundation/newestWins';
import { messageOf } from '../foundation/requests/failures';
import { fetchOrderDetails, type OrderDetail } from './ordersClient';

/** One order in full, as long as its sheet is open. */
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
      // What is shown stays, so nothing else would tell that it may be old.
      if (problem && detail) showInAppAlert('Error', problem);
    };
    return fetchOrderDetails(orderId).then(
      (loaded) => {
        if (!isNewest()) return;
        setDetail(loaded);
        finish('');
      },
      (reason: unknown) => {
        if (isNewest()) finish(messageOf(reason));
      },
    );
  }

  const begin = useEffectEvent(load);
  useEffect(() => void begin(), []);

  return {
    detail,
    error,
    loading,
    reload(): Promise<void> {
      setLoading(true);
      return load();
    },
  };
}
