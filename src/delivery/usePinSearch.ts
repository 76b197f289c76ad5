import { useState } from 'react';
import { useNewestWins } from '../foundation/newestWins';
import type { ChangeDrop, Drop } from './drops';
import { type FoundPin, isStillFor } from './findPin';

/** Looks for a drop's place, which counts only if the drop is still the same by then. */
export function usePinSearch(onChange: ChangeDrop) {
  const [isSearching, setSearching] = useState(false);
  const searches = useNewestWins();
  return {
    isSearching,
    /** Answers false when nothing was found and somebody still waits for it. */
    async search(drop: Drop, look: (drop: Drop) => Promise<FoundPin | null>): Promise<boolean> {
      const isNewest = searches.ask();
      setSearching(true);
      const pin = await look(drop);
      if (pin) onChange(drop.id, (now) => (isStillFor(now, drop, pin) ? pin : null));
      if (!isNewest()) return true;
      setSearching(false);
      return pin !== null;
    },
    /** What is looked for has changed. */
    drop(): void {
      searches.drop();
      setSearching(false);
    },
  };
}

export type PinSearch = ReturnType<typeof usePinSearch>;
