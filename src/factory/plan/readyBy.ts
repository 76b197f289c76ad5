import { dayInIndia, readServerTime, serverTime, shiftDay, weekdayLabel } from '../../foundation/texts/time';
import { clock } from '../../platform/clock';

const HOUR_MS = 3_600_000;
const TODAY_HOURS = [12, 14, 16, 18, 20];
const LATER_HOURS = [10, 14, 18];

/** A time in India as "YYYY-MM-DD HH:MM". An empty string means one hour after the plan is sent. */
export type ReadyBy = string;
export const IN_AN_HOUR: ReadyBy = '';

type TimeChoice = { key: ReadyBy; text: string };

const hourLabel = (hour: number): string => `${hour % 12 || 12} ${hour < 12 ? 'am' : 'baje'}`;
const atHour = (day: string, hour: number): ReadyBy => `${day} ${hour}:00`;

/** The times that can be chosen for today and tomorrow. */
export function readyChoices(now = clock.now()): TimeChoice[] {
  const today = dayInIndia(now);
  const hour = Number(serverTime(now).slice(11, 13));
  const timesOn = (name: string, day: string, hours: number[]): TimeChoice[] =>
    hours.map((one) => ({ key: atHour(day, one), text: `${name} ${hourLabel(one)}` }));
  return [
    { key: IN_AN_HOUR, text: '1 ghante mein' },
    ...timesOn(
      'Aaj',
      today,
      TODAY_HOURS.filter((one) => one > hour + 1),
    ),
    ...timesOn('Kal', shiftDay(today, 1), LATER_HOURS),
  ];
}

/** The times that can be chosen for a later day. */
export const timeChoicesOn = (day: string): TimeChoice[] =>
  LATER_HOURS.map((hour) => ({ key: atHour(day, hour), text: hourLabel(hour) }));

/** The days that can be chosen after tomorrow, for two weeks. */
export function laterDays(now = clock.now()): { key: string; text: string }[] {
  const today = dayInIndia(now);
  return Array.from({ length: 13 }, (_, nth) => {
    const key = shiftDay(today, nth + 2);
    return { key, text: nth ? weekdayLabel(readServerTime(key)!) : `Parso · ${Number(key.slice(8))}` };
  });
}

/**
 * Returns the chosen time, or "in an hour" if it has passed, for example because it was chosen for an earlier plan.
 */
export const futureOrInAnHour = (readyBy: ReadyBy, now = clock.now()): ReadyBy =>
  (readServerTime(readyBy)?.getTime() ?? 0) > now ? readyBy : IN_AN_HOUR;

/** The due time and the priority that are sent with a plan. */
export function dueTimeAndPriority(
  readyBy: ReadyBy,
  now = clock.now(),
): { ready_by: string; priority: 'high' | 'normal' } {
  const ready_by = futureOrInAnHour(readyBy, now) || serverTime(now + HOUR_MS).slice(0, 16);
  const isSoon = readServerTime(ready_by)!.getTime() - now < 2 * HOUR_MS;
  return { ready_by, priority: isSoon ? 'high' : 'normal' };
}
