import { useEffect, useEffectEvent } from 'react';
import { useHeldCards } from '../ringing/heldCards';

/** Reads a list again as soon as there is a new order, and when somebody has answered one that rang. */
export function useOrderNews(active: boolean, reload: () => unknown): void {
  const hear = useEffectEvent(() => {
    if (active) reload();
  });
  useEffect(
    () =>
      useHeldCards.subscribe((now, before) => {
        if (now.orders !== before.orders || now.notes !== before.notes) hear();
      }),
    [],
  );
}
