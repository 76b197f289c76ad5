import { startTransition, useEffect, useEffectEvent, useRef, useState } from 'react';
import { inParts } from '../foundation/inParts';
import { useNewestWins } from '../foundation/newestWins';
import { reasonOf } from '../foundation/requests/failures';
import { listAllParties } from './partiesClient';
import { openBook, type PartyBook } from './partyRows';
import { useSentWrites } from './useSentWrites';

const PAUSE_MS = 350;
const FEWEST_LETTERS = 2;

/**
 * The book of parties, or whoever the typed text finds where the book is too large to be sent. Only a load
 * of the whole book tells which of the two it is.
 */
export function useParties(active: boolean, typed: string) {
  const [found, setFound] = useState<{ query: string; book: PartyBook } | null>(null);
  const [searchOnly, setSearchOnly] = useState(false);
  const [failed, setFailed] = useState<{ query: string; reason: string } | null>(null);
  const [refreshing, setRefreshing] = useState(false);
  const loads = useNewestWins();
  /** Whoever asks for another load after some work wants what was looked for last. */
  const wantedLast = useRef('');

  const text = typed.trim();
  const query = searchOnly && text.length >= FEWEST_LETTERS ? text : '';

  const load = (wanted = query): Promise<void> => {
    wantedLast.current = wanted;
    const isNewest = loads.ask();
    const finish = (reason: string): void => {
      if (!isNewest()) return;
      setFailed(reason ? { query: wanted, reason } : null);
      setRefreshing(false);
    };
    return listAllParties(wanted)
      .then(async (answer) => {
        const book = await inParts(openBook(answer.parties, found?.book));
        if (isNewest())
          startTransition(() => {
            setFound({ query: wanted, book });
            if (!wanted) setSearchOnly(answer.searchOnly);
          });
        finish('');
      })
      .catch((failure: unknown) => finish(reasonOf(failure, 'Could not load parties.')));
  };

  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (active) open();
  }, [active]);
  useSentWrites(load);

  useEffect(() => {
    if (!query) return;
    const pause = setTimeout(() => open(), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [query]);

  return {
    /** None until what is shown has come. */
    book: found?.query === query ? found.book : null,
    searchOnly,
    /** There is too little typed to look for. */
    isIdle: searchOnly && !query,
    error: failed?.query === query ? failed.reason : '',
    refreshing,
    reload: (): Promise<void> => load(wantedLast.current),
    refresh(): void {
      setRefreshing(true);
      void load();
    },
  };
}
