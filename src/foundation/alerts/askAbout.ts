import type { Reading } from '../texts/typed';
import { tellMissing } from './alertStore';

/**
 * What a field holds once it is saved, the fallback for an empty one. An unclear text is asked about: then there is
 * nothing yet, and whoever saves waits for the answer.
 *
 *     const amount = askAbout('Amount', readAmount(typed), 0);
 *     if (amount === undefined) return;
 */
export function askAbout<T, Empty>(field: string, reading: Reading<T>, empty: Empty): T | Empty | undefined {
  if (reading.is === 'empty') return empty;
  if (reading.is === 'read') return reading.value;
  tellMissing(field, reading.ask);
  return undefined;
}
