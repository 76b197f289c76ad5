import { useEffect, useEffectEvent, useState } from 'react';
import { useNewestWins } from '../foundation/newestWins';
import { messageOf } from '../foundation/requests/failures';
import { fetchOrderDetails, type OrderDetail } from './ordersClient';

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
