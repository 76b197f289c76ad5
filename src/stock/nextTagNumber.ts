import { num } from '../foundation/texts/numbers';
import { keyValue } from '../platform/keyValue';

const STORAGE_KEY = '@kvr_next_sack_tag';

/**
 * A random block of a thousand numbers for this phone, because it cannot know which tags other phones have printed.
 */
const randomBlockStart = (): number => Math.floor(1000 + Math.random() * 9000) * 1000 + 1;

export const saveNextTagNumber = (serial: number): Promise<void> =>
  keyValue.set(STORAGE_KEY, String(serial)).catch(() => {});

/**
 * The number after the last tag printed by this phone. Numbers must be unique, because the back office identifies
 * sacks by them.
 */
export async function loadNextTagNumber(): Promise<number> {
  const next = num(await keyValue.get(STORAGE_KEY).catch(() => null)) || randomBlockStart();
  await saveNextTagNumber(next);
  return next;
}
