import { useEffect } from 'react';
import { onCatalogUpdate } from '../../catalogue/catalogue';
import { useFreshCatalogue } from '../../catalogue/useFreshCatalogue';
import { refreshLabelKit } from '../labelKit';
import { connectSavedPrinter } from '../labelPrinter';
import { fetchLabelQuota } from '../labelQuota';

/** When the page opens, a label kit older than this is loaded again, because a colleague may have changed a rate. */
const STALE_MS = 10_000;

/**
 * The catalogue with today's prices. Opening the page also connects the printer and loads the person's label limit.
 * While the page is open, the label kit is kept up to date with the catalogue.
 */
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
