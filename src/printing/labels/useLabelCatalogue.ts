import { useEffect, useEffectEvent, useState } from 'react';
import { fetchPosCatalog, onCatalogUpdate, refreshCatalogIfStale } from '../../catalogue/catalogue';
import { reasonOf } from '../../foundation/requests/failures';
import type { PosCatalog } from '../../foundation/saleRecords';
import { followCatalogue, refreshKit } from '../labelKit';
import { linkUp } from '../labelPrinter';
import { fetchLabelQuota } from '../labelQuota';

/** Somebody else may have set a rate since. */
const STALE_MS = 10_000;

/** The goods with today's prices. While the page is in front, the labels follow them. */
export function useLabelCatalogue(active: boolean) {
  const [catalogue, setCatalogue] = useState<PosCatalog | null>(null);
  /** Why there is none. */
  const [error, setError] = useState('');
  const load = (): void =>
    void fetchPosCatalog().then(setCatalogue, (problem: unknown) => setError(reasonOf(problem)));
  const open = useEffectEvent(load);
  useEffect(() => {
    if (!active) return;
    const stop = onCatalogUpdate((fresh) => {
      setCatalogue(fresh);
      followCatalogue(fresh);
    });
    open();
    refreshCatalogIfStale(STALE_MS)?.catch(() => {});
    void refreshKit(STALE_MS, 0);
    void fetchLabelQuota();
    linkUp().catch(() => {});
    return stop;
  }, [active]);
  return {
    catalogue,
    error,
    retry(): void {
      setError('');
      load();
    },
  };
}
