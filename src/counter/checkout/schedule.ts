import { dayInIndia, shiftDay } from '../../foundation/texts/time';
import { readDay, readTime, valueOr } from '../../foundation/texts/typed';
import type { CheckoutState } from './checkoutState';

/** When an order is due: a date and time (empty for now) and the slot, or why that cannot be told. */
export type Schedule = { at: string; slot: string } | { error: string };

/** For an order that names no time. */
export const USUAL_TIME = '11:00';

/** The time that a slot's label names first: "7 pm - 9 pm" is 19:00. */
function slotTime(label: string): string {
  const [, digits, minutes = '00', half] = /(\d{1,2})(?::(\d{2}))?\s*(am|pm)?/i.exec(label) ?? [];
  if (digits === undefined) return '18:00';
  let hour = Number(digits);
  if (half?.toLowerCase() === 'pm' && hour < 12) hour += 12;
  if (half?.toLowerCase() === 'am' && hour === 12) hour = 0;
  return `${String(hour).padStart(2, '0')}:${minutes}`;
}

type When = Pick<CheckoutState, 'schedule' | 'scheduledOn' | 'slot' | 'customDate' | 'customTime'>;

/** The day that an order is for: "Kal" follows the day on which it was said, not the one on which it is saved. */
export function dayOf({ schedule, scheduledOn, customDate }: When): string {
  const said = scheduledOn || dayInIndia();
  if (schedule === 'custom') return valueOr(readDay(customDate), '');
  return schedule === 'tomorrow' ? shiftDay(said, 1) : said;
}

/** How many days before it staff are reminded: of an order for tomorrow at most today. */
export const reminderOf = ({
  schedule,
  reminderDays,
}: Pick<CheckoutState, 'schedule' | 'reminderDays'>): number =>
  schedule === 'tomorrow' ? Math.min(1, reminderDays) : reminderDays;

export function buildScheduledAt(entries: When): Schedule {
  const { schedule, slot } = entries;
  if (schedule === 'now') return { at: '', slot: '' };
  if (schedule === 'slot' && !slot) return { error: 'Slot chuniye.' };
  const day = dayOf(entries);
  if (!day) return { error: 'Date chuniye (ya YYYY-MM-DD likhiye).' };
  if (day < dayInIndia()) return { error: 'Purani date nahi chalegi.' };
  if (schedule === 'slot') return { at: `${day} ${slotTime(slot)}`, slot };
  const time = readTime(entries.customTime);
  if (time.is === 'unclear') return { error: 'Time HH:MM mein likhiye.' };
  return { at: `${day} ${valueOr(time, USUAL_TIME)}`, slot: '' };
}
