import { useDeferredValue, useRef, useState } from 'react';
import { runInSlices } from '../foundation/turns/runInSlices';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import { listAllParties } from './partiesClient';
import { buildPartyBook, type PartyBook } from './partyRows';
import { backOfficeSearchText } from '../foundation/texts/mobileSearch';
import { useOnPartyWritesSent } from './useOnPartyWritesSent';

const DEBOUNCE_MS = 350;
const MIN_LETTERS = 2;

/**
 * Loads all parties. If the back office refuses because there are too many, `searchOnly` becomes true, and only the
 * results of a search are loaded.
 */
export function useParties(active: boolean, typed: string) {
  const [searchOnly, setSearchOnly] = useState(false);
  const text = backOfficeSearchText(typed);
  const query = searchOnly && text.length >= MIN_LETTERS ? text : '';
  const debouncedQuery = useDebounced(query, query ? DEBOUNCE_MS : 0);
  const lastBook = useRef<PartyBook>(undefined);

  const page = usePageData({
    active,
    params: debouncedQuery,
    async read(searchedFor, forceRefresh) {
      // Nothing to load after the search is cleared, because the full list is still too large.
      const isEmptied = searchOnly && !searchedFor && !forceRefresh;
      const answer = isEmptied ? { parties: [], searchOnly } : await listAllParties(searchedFor);
      const book = await runInSlices(buildPartyBook(answer.parties, lastBook.current));
      lastBook.current = book;
      return { query: searchedFor, book, searchOnly: answer.searchOnly };
    },
    fallbackError: 'Could not load parties.',
  });
  useOnPartyWritesSent(page.reload);

  // Deferred, because rendering thousands of parties takes time.
  const result = useDeferredValue(page.data);
  if (result && !result.query && result.searchOnly !== searchOnly) setSearchOnly(result.searchOnly);

  return {
    /** Null until the parties for the current search text have loaded. */
    book: result?.query === query ? result.book : null,
    searchOnly,
    /** Whether the search text is too short to search for. */
    isIdle: searchOnly && !query,
    error: debouncedQuery === query ? page.error : '',
    refreshing: page.refreshing,
    reload: page.reload,
    refresh: page.refresh,
  };
}
