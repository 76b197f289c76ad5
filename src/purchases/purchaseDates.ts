import { dayInIndia, dayOfServerTime, shiftDay } from '../foundation/texts/time';
import { textOf } from '../foundation/texts/text';

/** Today's date in India, shifted by `days`, as YYYY-MM-DD. */
export const todayIST = (days = 0): string => shiftDay(dayInIndia(), days);

/**
 * Converts a date or time from the back office to the date in India, as YYYY-MM-DD. An unreadable value is
 * cut to ten characters.
 */
export function istDate(value: unknown): string {
  const text = textOf(value).trim();
  if (/^\d{4}-\d\d-\d\d$/.test(text)) return text;
  return dayOfServerTime(text) || text.slice(0, 10);
}
