import { useEffect, useEffectEvent, useRef } from 'react';
import { createEmitter } from '../foundation/turns/createEmitter';

/**
 * Fires when one of the page's tabs changes the ads. While Meta or Google are still making the change, it comes with a
 * promise of that.
 */
export const onAdsChanged = createEmitter<[change?: Promise<unknown>]>();

/**
 * Reloads a tab when it is shown again, if ads were changed on another one. Otherwise it could say "Paused"
 * beside an ad that spends money.
 */
export function useReloadAfterAdsChange(isSeen: boolean, reload: () => unknown): void {
  const isOld = useRef(false);
  const renew = useEffectEvent(reload);
  /** The tab may be on the screen by the time that the change is made. */
  const hearEnd = useEffectEvent(() => {
    if (isSeen) void renew();
    else isOld.current = true;
  });
  const hear = useEffectEvent((change?: Promise<unknown>) => {
    if (isSeen) return;
    isOld.current = true;
    void change?.catch(() => {}).then(() => hearEnd());
  });
  useEffect(() => onAdsChanged.add((change) => hear(change)), []);

  useEffect(() => {
    if (!isSeen || !isOld.current) return;
    isOld.current = false;
    void renew();
  }, [isSeen]);
}
