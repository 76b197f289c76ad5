import { useEffect, useEffectEvent } from 'react';
import { outbox } from '../foundation/offline/outbox';

/** Back online, the phone sends many queued changes in a row. They should cause a single reload. */
const DEBOUNCE_MS = 400;

/** Calls `onSent` after queued payments, promises or reminders have reached the back office. */
export function useOnPartyWritesSent(onSent: () => unknown): void {
  const notify = useEffectEvent(onSent);
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined;
    const stop = outbox.subscribe((event) => {
      if (event.type !== 'applied' || event.job.page !== 'party') return;
      clearTimeout(pause);
      pause = setTimeout(() => notify(), DEBOUNCE_MS);
    });
    return () => {
      stop();
      clearTimeout(pause);
    };
  }, []);
}
