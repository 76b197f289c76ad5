import {
  clockLabel,
  dayInIndia,
  dayLabel,
  readServerTime,
  shiftDay,
  weekdayLabel,
} from '../../foundation/texts/time';

/** Due time as "3:30 pm" (today), "Kal 10:00 am" (tomorrow) or "17 Dec 10:00 am"; empty if there is none. */
export function whenLabel(readyBy: unknown, today = dayInIndia()): string {
  const due = readServerTime(readyBy);
  if (!due) return '';
  const time = clockLabel(due).replace(/^0/, '');
  const day = dayInIndia(due.getTime());
  if (day === today) return time;
  return `${day === shiftDay(today, 1) ? 'Kal' : dayLabel(due)} ${time}`;
}

/** The day on which a batch has to be ready: "Kal · Fri, 18 Dec". */
export function dueDayLabel(readyBy: unknown, today = dayInIndia()): string {
  const due = readServerTime(readyBy);
  if (!due) return 'Bina date';
  const isTomorrow = dayInIndia(due.getTime()) === shiftDay(today, 1);
  return `${isTomorrow ? 'Kal · ' : ''}${weekdayLabel(due)}`;
}
