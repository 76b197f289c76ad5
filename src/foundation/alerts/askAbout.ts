import type { Reading } from '../texts/typed';
import { tellMissing } from './alertStore';

/**
 * Returns the value that was read from a field's text, or `empty` for an empty field. If the text is unclear,
 * it asks the user about it and returns undefined, and the caller stops:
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
