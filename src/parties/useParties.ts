import { useDeferredValue, useRef, useState } from 'react';
import { inParts } from '../foundation/turns/inParts';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import { listAllParties } from './partiesClient';
import { openBook, type PartyBook } from './partyRows';
import { askedFor } from '../foundation/texts/soughtNumbers';
import { useSentWrites } from './useSentWrites';

const PAUSE_MS = 350;
const FEWEST_LETTERS = 2;

/**
 * The book of parties, or whoever the typed text finds where the book is too large to be sent. Only a load
 * of the whole book tells which of the two it is.
 */
export function useParties(active: boolean, typed: string) {
  const [searchOnly, setSearchOnly] = useState(false);
  const text = askedFor(typed);
  const query = searchOnly && text.length >= FEWEST_LETTERS ? text : '';
  const asked = useDebounced(query, query ? PAUSE_MS : 0);
  const lastBook = useRef<PartyBook>(undefined);

  const page = usePageData({
    active,
    what: asked,
    async read(wanted, isAskedFor) {
      // Whoever empties the search waits for nothing: the book is still too large.
      const isEmptied = searchOnly && !wanted && !isAskedFor;
      const answer = isEmptied ? { parties: [], searchOnly } : await listAllParties(wanted);
      const book = await inParts(openBook(answer.parties, lastBook.current));
      lastBook.current = book;
      return { query: wanted, book, searchOnly: answer.searchOnly };
    },
    otherwise: 'Could not load parties.',
  });
  useSentWrites(page.reload);

  // Thousands of them are drawn when there is time.
  const found = useDeferredValue(page.data);
  if (found && !found.query && found.searchOnly !== searchOnly) setSearchOnly(found.searchOnly);

  return {
    /** None until what is shown has come. */
    book: found?.query === query ? found.book : null,
    searchOnly,
    /** There is too little typed to look for. */
    isIdle: searchOnly && !query,
    error: asked === query ? page.error : '',
    refreshing: page.refreshing,
    reload: page.reload,
    refresh: page.refresh,
  };
}
