import { clock } from '../../platform/clock';
import { readStoredValue, storeValue } from '../storage/storedValue';
import { num } from '../texts/numbers';

const KEY = '@kvr_shop_time';
/** A phone whose clock was reset shows the year in which it was made, so the offset can be many years. */
const MAX_OFFSET_MS = 50 * 365 * 86_400_000;

const phoneTime = (): number => clock.toPhoneTime(clock.now()).getTime();

type StoredOffset = { aheadMs?: unknown; at?: unknown } | null;

/**
 * Restores the last known offset for a start without a connection, unless the phone's clock was set back since, which
 * means that it was corrected.
 */
void readStoredValue<StoredOffset>(KEY).then((stored) => {
  const aheadMs = num(stored?.aheadMs);
  if (Math.abs(aheadMs) < MAX_OFFSET_MS && phoneTime() >= num(stored?.at)) clock.restoreOffset(aheadMs);
});

/**
 * Corrects the app's clock by the `Date` header of a response that arrived `agoMs` ago, and stores the offset for the
 * next start.
 */
export function syncClock(date: string | null | undefined, agoMs = 0): void {
  const aheadMs = clock.syncWithDateHeader(date, agoMs);
  if (aheadMs !== undefined) storeValue(KEY, { aheadMs, at: phoneTime() });
}
