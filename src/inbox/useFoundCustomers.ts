import { useEffect, useState } from 'react';
import { listParties } from '../parties/partiesClient';
import type { Party } from '../parties/partyRecords';

const PAUSE_MS = 300;
const FEWEST_LETTERS = 2;

const NOTHING: { query: string; parties: Party[] } = { query: '', parties: [] };

/** The shop's customers whom the typed text finds. An answer to an earlier text is dropped. */
export function useFoundCustomers(typed: string): { customers: Party[]; isSearching: boolean } {
  const text = typed.trim();
  const query = text.length < FEWEST_LETTERS ? '' : text;
  const [found, setFound] = useState(NOTHING);
  if (!query && found !== NOTHING) setFound(NOTHING);

  useEffect(() => {
    if (!query) return;
    let wanted = true;
    const pause = setTimeout(async () => {
      // Chats are found without them.
      const parties = await listParties(query).catch(() => []);
      if (wanted) setFound({ query, parties });
    }, PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(pause);
    };
  }, [query]);

  return { customers: found.parties, isSearching: found.query !== query };
}
