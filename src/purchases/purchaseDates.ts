import { dayInIndia, dayOfTime, shiftDay } from '../foundation/texts/time';
import { textOf } from '../foundation/texts/text';

/** The day in India, so many days from now. */
export const todayIST = (days = 0): string => shiftDay(dayInIndia(), days);

/** The day in India that a date of the back office's names, as YYYY-MM-DD; of what is no date its beginning. */
export function istDate(value: unknown): string {
  const text = textOf(value).trim();
  if (/^\d{4}-\d\d-\d\d$/.test(text)) return text;
  return dayOfTime(text) || text.slice(0, 10);
}
