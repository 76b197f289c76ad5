import { clock } from '../../platform/clock';
import { dayInIndia, isRecent } from '../texts/time';
import { startPolling } from './usePolling';

const CHECK_MS = 60_000;
/** Data of this age is stale: colleagues will have sold, received payments and packed since. */
export const STALE_AFTER_MS = 5 * 60_000;

/**
 * Calls back whenever data on the screen has become stale: when the app returns to the foreground after more than 5
 * minutes, or a new day has begun. Returns the function that ends this.
 */
export function callWhenStale(callback: () => void): () => void {
  let checkedAt = clock.now();
  return startPolling(() => {
    const isStale = !isRecent(checkedAt, STALE_AFTER_MS) || dayInIndia(checkedAt) !== dayInIndia();
    checkedAt = clock.now();
    if (isStale) callback();
  }, CHECK_MS);
}
