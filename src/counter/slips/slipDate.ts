import { DIWALI_DAYS } from '../../foundation/config';
import { monthNumber, shiftDay, twoDigits } from '../../foundation/texts/time';

/** The date of the next Diwali as YYYY-MM-DD; empty if the app's settings have none. */
export const nextDiwali = (today: string): string => DIWALI_DAYS.find((day) => day >= today) ?? '';

/** The next date with this day and month, as YYYY-MM-DD; empty if there is no such date. */
function nextDateOn(day: number, month: number, today: string): string {
  const year = Number(today.slice(0, 4));
  const dateInYear = (one: number): string => `${one}-${twoDigits(month)}-${twoDigits(day)}`;
  const date = dateInYear(dateInYear(year) < today ? year + 1 : year);
  const isReal = month >= 1 && month <= 12 && day >= 1 && shiftDay(`${date.slice(0, 8)}01`, day - 1) === date;
  return isReal ? date : '';
}

/** The date in a customer's words, such as "kal" or "5 Nov", as YYYY-MM-DD; empty if there is none. */
export function slipDate(words: string, today: string): string {
  const text = words.toLowerCase().trim();
  if (/\bparso\b/.test(text)) return shiftDay(today, 2);
  if (/\bkal\b|tomorrow/.test(text)) return shiftDay(today, 1);
  if (/\baaj\b|today/.test(text)) return today;
  if (/diwali|deepawali/.test(text)) return nextDiwali(today);
  const [, date, name = ''] = /(\d{1,2})\s*(?:st|nd|rd|th)?\s*([a-z]{3})/.exec(text) ?? [];
  const month = monthNumber(name);
  if (month) return nextDateOn(Number(date), month, today);
  const [, day, figure] = /(\d{1,2})\s*[/.-]\s*(\d{1,2})/.exec(text) ?? [];
  return figure ? nextDateOn(Number(day), Number(figure), today) : '';
}
