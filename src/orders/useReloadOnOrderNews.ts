import { useEffect, useEffectEvent } from 'react';
import { useRingingCards } from '../ringing/ringingCards';

/** Loads a list again as soon as there is a new order, or a ringing one has been answered. */
export function useReloadOnOrderNews(active: boolean, reload: () => unknown): void {
  const reloadIfActive = useEffectEvent(() => {
    if (active) reload();
  });
  useEffect(
    () =>
      useRingingCards.subscribe((now, before) => {
        if (now.orders !== before.orders || now.silentOrderCount !== before.silentOrderCount)
          reloadIfActive();
      }),
    [],
  );
}
