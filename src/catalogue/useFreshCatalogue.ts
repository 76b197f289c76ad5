import { usePageData } from '../foundation/data/usePageData';
import { readFreshCatalogue } from './catalogue';
import { useCatalogue } from './useCatalogue';

/** The catalogue for a page that sells or labels by it: what is at hand, and then the rates of now. */
export function useFreshCatalogue(active: boolean) {
  const { error, refreshing, refresh } = usePageData({
    active,
    read: (_what: undefined, isAskedFor) => readFreshCatalogue(isAskedFor),
    otherwise: 'Could not load products.',
  });
  return {
    catalogue: useCatalogue(),
    /** Why the last load failed; of interest only while there is no catalogue. */
    error,
    refreshing,
    refresh,
  };
}
