import { num } from '../foundation/texts/numbers';
import { keyValue } from '../platform/keyValue';

const KEY = '@kvr_next_sack_tag';

/** No other phone knows which tags lie about unused: each has a thousand numbers of its own, and goes on from there. */
const ownSeries = (): number => Math.floor(1000 + Math.random() * 9000) * 1000 + 1;

export const keepNextTag = (serial: number): Promise<void> =>
  keyValue.set(KEY, String(serial)).catch(() => {});

/** The number after the last tag that this phone has printed: two sacks with one number are one to the back office. */
export async function loadNextTag(): Promise<number> {
  const next = num(await keyValue.get(KEY).catch(() => null)) || ownSeries();
  await keepNextTag(next);
  return next;
}
