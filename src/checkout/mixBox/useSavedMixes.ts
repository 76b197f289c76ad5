import { useState } from 'react';
import { useNewestWins } from '../../foundation/newestWins';
import { deleteMix, fetchMixes, type SavedMix, type SavedMixes } from './savedMixes';

/** The saved mixes of the shop and of one customer. They stay from one opening of the builder to the next. */
export function useSavedMixes(customerMobile: string) {
  const [known, setKnown] = useState<{ mobile: string; mixes: SavedMixes } | null>(null);
  const loads = useNewestWins();
  /** Null until they are loaded for this customer. */
  const saved = known?.mobile === customerMobile ? known.mixes : null;

  async function load(): Promise<void> {
    const isNewest = loads.ask();
    setKnown(null);
    const mixes = await fetchMixes(customerMobile);
    if (isNewest()) setKnown({ mobile: customerMobile, mixes });
  }

  return {
    saved,
    load,
    open(): void {
      // Empty lists may come from a failed load.
      if (!saved?.shop.length && !saved?.customer.length) void load();
    },
    forget: (): void => setKnown(null),
    /** False when the back office did not delete it. */
    async remove({ id }: SavedMix): Promise<boolean> {
      const isDeleted = await deleteMix(id);
      const isOther = (mix: SavedMix): boolean => mix.id !== id;
      if (isDeleted)
        setKnown(
          (now) =>
            now && {
              ...now,
              mixes: { shop: now.mixes.shop.filter(isOther), customer: now.mixes.customer.filter(isOther) },
            },
        );
      return isDeleted;
    },
  };
}
