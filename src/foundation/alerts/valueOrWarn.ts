import type { ParsedInput } from '../texts/typedInput';
import { showWarningAlert } from './alertStore';

/**
 * Returns the value that was read from a field's text, or `empty` for an empty field. If the text is unclear,
 * it asks the user about it and returns undefined, and the caller stops:
 *
 *     const amount = valueOrWarn('Amount', readAmount(typed), 0);
 *     if (amount === undefined) return;
 */
export function valueOrWarn<T, Empty>(
  field: string,
  reading: ParsedInput<T>,
  empty: Empty,
): T | Empty | undefined {
  if (reading.is === 'empty') return empty;
  if (reading.is === 'read') return reading.value;
  showWarningAlert(field, reading.ask);
  return undefined;
}
