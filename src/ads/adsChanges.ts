import { useEffect, useEffectEvent, useRef } from 'react';
import { createEmitter } from '../foundation/turns/createEmitter';

/** Fires when one of the page's tabs changes the ads. Meta or Google may not have made the change yet. */
export const onAdsChanged = createEmitter<[]>();

/**
 * Reloads a tab when it is shown again, if ads were changed on another one. Otherwise it could say "Paused"
 * beside an ad that spends money.
 */
export function useReloadAfterAdsChange(isSeen: boolean, reload: () => unknown): void {
  const isOld = useRef(false);
  const hear = useEffectEvent(() => {
    if (!isSeen) isOld.current = true;
  });
  useEffect(() => onAdsChanged.add(() => hear()), []);

  const renew = useEffectEvent(reload);
  useEffect(() => {
    if (!isSeen || !isOld.current) return;
    isOld.current = false;
    void renew();
  }, [isSeen]);
}
