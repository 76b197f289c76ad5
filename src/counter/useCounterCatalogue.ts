import { useEffect } from 'react';
import { useFreshCatalogue } from '../catalogue/useFreshCatalogue';
import { useRepricing } from '../catalogue/rates/repricing';
import { syncCustomersCache } from '../customers/customers';

const RATE_NOTE_MS = 4000;

/** The catalogue as the counter shows it. */
export function useCounterCatalogue(active: boolean) {
  const { catalogue, error, refreshing, refresh } = useFreshCatalogue(active);
  const repricing = useRepricing();

  const isKnown = !!catalogue;
  useEffect(() => {
    if (isKnown) void syncCustomersCache();
  }, [isKnown]);

  useEffect(() => {
    // Prices that changed while another page was in front are told on the way back.
    if (!active || !repricing.lines) return;
    const wait = setTimeout(() => useRepricing.setState({ lines: 0 }), RATE_NOTE_MS);
    return () => clearTimeout(wait);
  }, [active, repricing]);

  const { lines } = repricing;
  return {
    catalogue,
    error,
    refreshing,
    /** Says for a few seconds that open bills have got new prices. */
    rateNote: lines ? `${lines} ${lines > 1 ? 'items' : 'item'} ka rate update hua` : '',
    reload(): void {
      refresh();
      void syncCustomersCache();
    },
  };
}
