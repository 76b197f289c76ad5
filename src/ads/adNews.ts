import { useEffect, useEffectEvent, useRef } from 'react';
import { listenerSet } from '../foundation/turns/listenerSet';

/** An ad was started, stopped or changed on one of the page's tabs. */
export const onAdsChanged = listenerSet<[]>();

/** Reads again, once it is seen, what another tab may have changed: "Paused" stood beside an ad that spent money. */
export function useAdNews(isSeen: boolean, reload: () => unknown): void {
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
