import {
  type CachedResult,
  cacheScope,
  getCached,
  pageFetch,
  removeCached,
} from '../../foundation/offline/cache';
import type { Row } from '../../foundation/records/rows';
import { jsonRequest } from '../../foundation/requests/transport';
import { A_WHILE_MS } from '../../foundation/data/whenOutdated';
import { dayInIndia, isRecent } from '../../foundation/texts/time';
import { daysMeant, REPORT_RANGES, type ReportRange } from './reportRanges';
import { clock } from '../../platform/clock';

type Source<T> = {
  /** Names the phone's copies. */
  name: string;
  path: string;
  timeoutMs: number;
  /** Throws when the reply holds no report. */
  read: (reply: Row) => T;
};

/**
 * Reads a report of some days that takes the back office a while to add up. One that somebody has
 * just seen is not asked for again, unless he wants to know how it is now; without a connection the phone's copy answers.
 */
export function reportReader<T>({ name, path, timeoutMs, read }: Source<T>) {
  let held = new Map<string, CachedResult<T>>();

  async function fetchReport(range: ReportRange, isAskedFor = false): Promise<CachedResult<T>> {
    const today = dayInIndia();
    const key = `${name}/${range}`;
    const place = (): string => `${cacheScope()} ${today} ${range}`;
    const known = held.get(place());
    // Also yesterday still gets sales: they come from phones that had no line.
    if (known && !isAskedFor && isRecent(known.at, A_WHILE_MS)) return known;

    const copy = await getCached(key);
    // The day before must not stand under today's name.
    if (copy && daysMeant(range, dayInIndia(copy.at)) !== daysMeant(range, today)) await removeCached(key);

    const here = place();
    // After a change the copies are others, and what was asked before it is in none of them.
    const copies = held;
    const at = clock.now();
    const ask = async (): Promise<T> => {
      const options = { quiet: true, timeoutMs, deniesWith401: true };
      const data = read(await jsonRequest(`${path}?range=${range}`, options));
      if ((copies.get(here)?.at ?? 0) <= at) copies.set(here, { data, fromCache: false, at });
      return data;
    };
    return pageFetch(key, ask, isAskedFor);
  }

  return {
    fetchReport,
    /** Something has changed that the report tells: the next look asks anew, and no copy says otherwise. */
    forget(): void {
      held = new Map();
      for (const { key } of REPORT_RANGES) void removeCached(`${name}/${key}`);
    },
  };
}
