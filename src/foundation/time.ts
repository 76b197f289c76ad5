const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sept', 'Oct', 'Nov', 'Dec'];
const INDIA_OFFSET_MS = 5.5 * 3_600_000;
const DAY_MS = 86_400_000;

const two = (value: number): string => String(value).padStart(2, '0');

/** A moment as the back office writes it, "YYYY-MM-DD HH:MM:SS" in India, wherever the phone's clock is set to. */
export const serverTime = (moment = Date.now()): string =>
  new Date(moment + INDIA_OFFSET_MS).toISOString().slice(0, 19).replace('T', ' ');

/** The day in India at a moment, as YYYY-MM-DD. */
export const dayInIndia = (moment = Date.now()): string => serverTime(moment).slice(0, 10);

/** The day so many days later (or earlier), both as YYYY-MM-DD. */
export const shiftDay = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * DAY_MS).toISOString().slice(0, 10);

/** A server time, "YYYY-MM-DD HH:MM" with or without seconds, as the date it names; null when it is none. */
export function readServerTime(value: unknown): Date | null {
  const date = new Date(String(value ?? '').replace(' ', 'T'));
  return Number.isNaN(date.getTime()) ? null : date;
}

/** The time of day as "03:45 pm", in the phone's zone. */
export const clockLabel = (date: Date): string =>
  `${two(date.getHours() % 12 || 12)}:${two(date.getMinutes())} ${date.getHours() < 12 ? 'am' : 'pm'}`;

/** The day and short month, "17 Dec". */
export const dayLabel = (date: Date): string => `${date.getDate()} ${MONTHS[date.getMonth()]}`;

/** A server time for lists, "17 Dec · 03:45 pm"; what is no date shows its first ten characters. */
export function fmtDate(value: unknown): string {
  const date = readServerTime(value);
  return date ? `${dayLabel(date)} · ${clockLabel(date)}` : String(value ?? '').slice(0, 10);
}

/** How long ago a moment lies; each step rounds the rounded value of the step before it. */
export function ageLabel(moment: number): string {
  const seconds = Math.max(0, Math.round((Date.now() - moment) / 1000));
  if (seconds < 60) return 'just now';
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} h ago`;
  return `${Math.round(hours / 24)} d ago`;
}
