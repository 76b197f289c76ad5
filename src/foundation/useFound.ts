import { useEffect, useEffectEvent, useState } from 'react';

type Found<T> = { query: string; results: T[] };

const NOTHING: Found<never> = { query: '', results: [] };

/** What is found for a text that somebody types, once he pauses. Answers to an earlier text are dropped. */
export function useFound<T>(
  query: string,
  pauseMs: number,
  find: (query: string) => Promise<T[]>,
): {
  /** What the last search found, until the next one answers. */
  results: T[];
  isSearching: boolean;
} {
  const [found, setFound] = useState<Found<T>>(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  const ask = useEffectEvent(find);
  useEffect(() => {
    if (!query) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      const results = await ask(query);
      if (wanted) setFound({ query, results });
    }, pauseMs);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [query, pauseMs]);

  return { results: found.results, isSearching: found.query !== query };
}
