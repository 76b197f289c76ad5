import { readServerTime, twoDigits } from '../../foundation/texts/time';

/** The time since a server time as "01:05:09"; hours run on past 99. */
export function formatStopwatch(since: string | null, now: number): string {
  const from = readServerTime(since)?.getTime() ?? now;
  const seconds = Math.max(0, Math.floor((now - from) / 1000));
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(':');
}

/** The time between two server times as "1 hr 25 min"; empty when one of them is missing. */
export function getDurationFormatted(from: string | null, to: string | null): string {
  const [start, end] = [readServerTime(from), readServerTime(to)];
  if (!start || !end) return '';
  const minutes = Math.max(0, Math.floor((end.getTime() - start.getTime()) / 60_000));
  return `${minutes >= 60 ? `${Math.floor(minutes / 60)} hr ` : ''}${minutes % 60} min`;
}
