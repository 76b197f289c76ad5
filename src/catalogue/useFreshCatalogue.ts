import { usePageData } from '../foundation/data/usePageData';
import { refreshCatalogueOnFocus } from './catalogue';
import { useCatalogue } from './useCatalogue';

/** The catalogue for a page that needs current rates: reloaded whenever the page comes to the front. */
export function useFreshCatalogue(active: boolean) {
  const { error, refreshing, refresh } = usePageData({
    active,
    read: (_what: undefined, forceRefresh) => refreshCatalogueOnFocus(forceRefresh),
    fallbackError: 'Could not load products.',
  });
  return {
    catalogue: useCatalogue(),
    /** Why the last load failed. Only worth showing while there is no catalogue. */
    error,
    refreshing,
    refresh,
  };
}
