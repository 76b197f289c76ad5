import { useEffect, useState } from 'react';

/**
 * Drops answers that come after the person moved on. Take a ticket before asking and look at it
 * when the answer is in:
 *
 *     const isNewest = search.ask();
 *     const found = await find(text);
 *     if (isNewest()) show(found);
 */
type NewestWins = {
  ask(): () => boolean;
  /** Whatever is still under way is no longer wanted. */
  drop(): void;
};

export function newestWins(): NewestWins {
  let turn = 0;
  return {
    ask() {
      const mine = ++turn;
      return () => mine === turn;
    },
    drop() {
      turn++;
    },
  };
}

/** Drops late answers for a component: nothing is wanted once it has gone. */
export function useNewestWins(): NewestWins {
  const [asked] = useState(newestWins);
  useEffect(() => asked.drop, [asked]);
  return asked;
}
