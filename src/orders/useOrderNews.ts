import { useEffect, useEffectEvent } from 'react';
import { useHeldCards } from '../ringing/heldCards';

/** Reads a list again as soon as an order rings, and when somebody has answered it. */
export function useOrderNews(active: boolean, reload: () => unknown): void {
  const hear = useEffectEvent(() => {
    if (active) reload();
  });
  useEffect(
    () =>
      useHeldCards.subscribe((now, before) => {
        if (now.orders !== before.orders) hear();
      }),
    [],
  );
}
