import { useEffect } from 'react';
import { onCatalogUpdate } from '../../catalogue/catalogue';
import { useFreshCatalogue } from '../../catalogue/useFreshCatalogue';
import { refreshLabelKit } from '../labelKit';
import { connectSavedPrinter } from '../labelPrinter';
import { fetchLabelQuota } from '../labelQuota';

/** After this time somebody else may have changed a rate. */
const STALE_MS = 10_000;

/** The catalogue with today's prices. While the page is on screen, the labels are kept up to date with it. */
export function useLabelCatalogue(active: boolean) {
  useEffect(() => {
    if (!active) return;
    // The new catalogue may have new prices, which the labels take from the kit.
    const stop = onCatalogUpdate(() => void refreshLabelKit(0));
    void refreshLabelKit(STALE_MS, 0);
    void fetchLabelQuota();
    connectSavedPrinter().catch(() => {});
    return stop;
  }, [active]);
  return useFreshCatalogue(active);
}
