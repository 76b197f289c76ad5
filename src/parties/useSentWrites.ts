import { useEffect, useEffectEvent } from 'react';
import { outbox } from '../foundation/offline/outbox';

/** A replay sends many writes one after another: they are worth one reload. */
const PAUSE_MS = 400;

/** Hears when payments, promises or reminders that waited on the phone have reached the back office. */
export function useSentWrites(hear: () => unknown): void {
  const tell = useEffectEvent(hear);
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined;
    const stop = outbox.subscribe((event) => {
      if (event.type !== 'applied' || event.job.page !== 'party') return;
      clearTimeout(pause);
      pause = setTimeout(() => tell(), PAUSE_MS);
    });
    return () => {
      stop();
      clearTimeout(pause);
    };
  }, []);
}
