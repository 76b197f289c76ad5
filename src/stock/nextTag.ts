import { num } from '../foundation/texts/numbers';
import { keyValue } from '../platform/keyValue';

const KEY = '@kvr_next_sack_tag';
export const FIRST_TAG = 1001;

/** The number after the last tag that this phone has printed: two sacks with one number are one to the back office. */
export const loadNextTag = async (): Promise<number> =>
  num(await keyValue.get(KEY).catch(() => null)) || FIRST_TAG;

export const keepNextTag = (serial: number): Promise<void> =>
  keyValue.set(KEY, String(serial)).catch(() => {});
