import { dayInIndia, isDay, shiftDay } from '../../foundation/texts/time';
import type { CheckoutState } from './checkoutState';

/** When an order is due: a date and time (empty for now) and the slot, or why that cannot be told. */
export type Schedule = { at: string; slot: string } | { error: string };

/** The time that a slot's label names first: "7 pm - 9 pm" is 19:00. */
function slotTime(label: string): string {
  const [, digits, minutes = '00', half] = /(\d{1,2})(?::(\d{2}))?\s*(am|pm)?/i.exec(label) ?? [];
  if (digits === undefined) return '18:00';
  let hour = Number(digits);
  if (half?.toLowerCase() === 'pm' && hour < 12) hour += 12;
  if (half?.toLowerCase() === 'am' && hour === 12) hour = 0;
  return `${String(hour).padStart(2, '0')}:${minutes}`;
}

const isTime = (text: string): boolean => /^([01]?\d|2[0-3]):[0-5]\d$/.test(text);

export function buildScheduledAt(
  entries: Pick<CheckoutState, 'schedule' | 'slot' | 'customDate' | 'customTime'>,
): Schedule {
  const time = entries.customTime.trim();
  switch (entries.schedule) {
    case 'now':
      return { at: '', slot: '' };
    case 'slot':
      if (!entries.slot) return { error: 'Slot chuniye.' };
      return { at: `${dayInIndia()} ${slotTime(entries.slot)}`, slot: entries.slot };
    case 'tomorrow':
      return {
        at: `${shiftDay(dayInIndia(), 1)} ${isTime(time) ? time.padStart(5, '0') : '11:00'}`,
        slot: '',
      };
    case 'custom': {
      const day = entries.customDate.trim();
      if (!isDay(day)) return { error: 'Date chuniye (ya YYYY-MM-DD likhiye).' };
      if (day < dayInIndia()) return { error: 'Purani date nahi chalegi.' };
      if (time && !isTime(time)) return { error: 'Time HH:MM mein likhiye.' };
      return { at: `${day} ${(time || '11:00').padStart(5, '0')}`, slot: '' };
    }
  }
}
