import { clock } from '../../platform/clock';
import { dayInIndia, isRecent } from '../texts/time';
import { startPolling } from './usePolling';

const LOOK_MS = 60_000;
/** Long enough for others to have sold, paid and packed. */
export const A_WHILE_MS = 5 * 60_000;

/**
 * Calls whenever what was read before may no longer be so: the app comes back to the front after a while, or
 * another day has begun. Answers the end.
 */
export function whenOutdated(act: () => void): () => void {
  let seenAt = clock.now();
  return startPolling(() => {
    const isOutdated = !isRecent(seenAt, A_WHILE_MS) || dayInIndia(seenAt) !== dayInIndia();
    seenAt = clock.now();
    if (isOutdated) act();
  }, LOOK_MS);
}
