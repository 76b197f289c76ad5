import { useNewestWins } from '../foundation/data/newestWins';
import type { ChangeDrop, Drop } from './drops';
import { type FoundPin, placeDrop } from './findPin';

/** Looks for a drop's place while somebody may wait for it. */
export function usePinSearch(onChange: ChangeDrop) {
  const searches = useNewestWins();
  return {
    /** Answers false when nothing was found and somebody still waits for it. */
    async search(drop: Drop, look: (drop: Drop) => Promise<FoundPin | null>): Promise<boolean> {
      const isNewest = searches.ask();
      const pin = await placeDrop(drop, look, onChange);
      return pin !== null || !isNewest();
    },
    /** What is looked for has changed. */
    drop: searches.drop,
  };
}

export type PinSearch = ReturnType<typeof usePinSearch>;
