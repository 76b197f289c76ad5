import { useEffect, useEffectEvent, useState } from 'react';
import { describeError } from '../requests/failures';
import { reuseUnchanged } from './reuseUnchanged';

type Found<T> = { query: string; results: T[]; problem: string };

const NOTHING: Found<never> = { query: '', results: [], problem: '' };

/**
 * Searches while somebody types, once the text has not changed for `pauseMs`. Responses to an earlier text are ignored.
 */
export function useDebouncedSearch<T>(
  query: string,
  pauseMs: number,
  find: (query: string) => Promise<T[]>,
): {
  /** Results of the last search that has ended. The reference stays the same if the next search finds the same. */
  results: T[];
  /** Error text of the last search; empty if it succeeded. */
  problem: string;
  isSearching: boolean;
} {
  const [found, setFound] = useState<Found<T>>(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  const ask = useEffectEvent(find);
  useEffect(() => {
    if (!query) return undefined;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const answer = await ask(query).then(
        (results) => ({ query, results, problem: '' }),
        (error: unknown) => ({ query, results: [], problem: describeError(error) }),
      );
      if (isCurrent)
        setFound((previous) => ({ ...answer, results: reuseUnchanged(previous.results, answer.results) }));
    }, pauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [query, pauseMs]);

  return { results: found.results, problem: found.problem, isSearching: found.query !== query };
}
