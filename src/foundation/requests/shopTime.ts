import { clock } from '../../platform/clock';
import { keepValue, keptValue } from '../storage/keptValue';
import { num } from '../texts/numbers';

const KEY = '@kvr_shop_time';
/** A phone that has lost its time shows the year in which it was made. */
const FURTHEST_MS = 50 * 365 * 86_400_000;

const onPhone = (): number => clock.onPhone(clock.now()).getTime();

type Heard = { aheadMs?: unknown; at?: unknown } | null;

/** For a start without a line. Whoever has set the phone back since has set it right. */
void keptValue<Heard>(KEY).then((heard) => {
  const aheadMs = num(heard?.aheadMs);
  if (Math.abs(aheadMs) < FURTHEST_MS && onPhone() >= num(heard?.at)) clock.recall(aheadMs);
});

/** Takes the time from the `Date` header of an answer that arrived so long ago, also for the next start. */
export function hearTime(date: string | null | undefined, agoMs = 0): void {
  const aheadMs = clock.hear(date, agoMs);
  if (aheadMs !== undefined) keepValue(KEY, { aheadMs, at: onPhone() });
}
