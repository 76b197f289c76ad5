import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { fetchPosCatalog, onCatalogUpdate, refreshCatalogIfStale } from '../catalogue/catalogue';
import { reasonOf } from '../foundation/requests/failures';
import type { PosCatalog } from '../foundation/saleRecords';
import { useRepricing } from './cartStore';
import { syncCustomersCache } from './customers';

const STALE_ON_RETURN_MS = 10_000;
const RATE_NOTE_MS = 4000;

type CounterCatalogue = {
  catalogue: PosCatalog | null;
  /** Why the last load failed; of interest only while there is no catalogue. */
  error: string;
  refreshing: boolean;
  /** Says for a few seconds that open bills have got new prices. */
  rateNote: string;
  reload: () => void;
};

/** The catalogue as the counter shows it. */
export function useCounterCatalogue(active: boolean): CounterCatalogue {
  const [catalogue, setCatalogue] = useState<PosCatalog | null>(null);
  const [error, setError] = useState('');
  const [refreshing, setRefreshing] = useState(true);
  const repricing = useRepricing();

  const load = (force: boolean): Promise<void> =>
    fetchPosCatalog(force)
      .then((loaded) => {
        setCatalogue(loaded);
        void syncCustomersCache();
      })
      .catch((failure: unknown) => setError(reasonOf(failure, 'Could not load products.')))
      .then(() => setRefreshing(false));

  function reload(): void {
    setRefreshing(true);
    setError('');
    void load(true);
  }

  const openWithCopy = useEffectEvent(() => load(false));
  useEffect(() => {
    const stop = onCatalogUpdate(setCatalogue);
    void openWithCopy();
    return stop;
  }, []);

  useEffect(() => {
    // Prices that changed while another page was in front are told on the way back.
    if (!active || !repricing.lines) return;
    const wait = setTimeout(() => useRepricing.setState({ lines: 0 }), RATE_NOTE_MS);
    return () => clearTimeout(wait);
  }, [active, repricing]);

  const wasShown = useRef(false);
  useEffect(() => {
    if (!active) return;
    if (wasShown.current) refreshCatalogIfStale(STALE_ON_RETURN_MS)?.catch(() => {});
    wasShown.current = true;
  }, [active]);

  const { lines } = repricing;
  const rateNote = lines ? `${lines} ${lines > 1 ? 'items' : 'item'} ka rate update hua` : '';
  return { catalogue, error, refreshing, rateNote, reload };
}
