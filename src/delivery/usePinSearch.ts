import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import type { ChangeDrop, Drop } from './drops';
import { findAndSetPin, type FoundPin } from './findPin';

/** Searches the pin of a drop. A newer search replaces the previous one. */
export function usePinSearch(onChange: ChangeDrop) {
  const searches = useLatestOnlyGuard();
  return {
    /** Returns false if nothing was found, unless a newer search has replaced this one. */
    async search(drop: Drop, findPin: (drop: Drop) => Promise<FoundPin | null>): Promise<boolean> {
      const isNewest = searches.startRequest();
      const pin = await findAndSetPin(drop, findPin, onChange);
      return pin !== null || !isNewest();
    },
    /** Call this when the drop's address has changed, and the result no longer matters. */
    cancel: searches.drop,
  };
}

export type PinSearch = ReturnType<typeof usePinSearch>;
