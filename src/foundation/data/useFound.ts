import { useEffect, useEffectEvent, useState } from 'react';
import { reasonOf } from '../requests/failures';
import { keepSame } from './keepSame';

type Found<T> = { query: string; results: T[]; problem: string };

const NOTHING: Found<never> = { query: '', results: [], problem: '' };

/** What is found for a text that somebody types, once he pauses. Answers to an earlier text are dropped. */
export function useFound<T>(
  query: string,
  pauseMs: number,
  find: (query: string) => Promise<T[]>,
): {
  /** What the last search found, until the next one answers; the same list where that finds the same. */
  results: T[];
  /** Why the last search failed. */
  problem: string;
  isSearching: boolean;
} {
  const [found, setFound] = useState<Found<T>>(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  const ask = useEffectEvent(find);
  useEffect(() => {
    if (!query) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      const answer = await ask(query).then(
        (results) => ({ query, results, problem: '' }),
        (error: unknown) => ({ query, results: [], problem: reasonOf(error) }),
      );
      if (wanted) setFound((now) => ({ ...answer, results: keepSame(now.results, answer.results) }));
    }, pauseMs);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [query, pauseMs]);

  return { results: found.results, problem: found.problem, isSearching: found.query !== query };
}
