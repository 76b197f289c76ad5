import {
  cachedFetchUnlessForced,
  type CachedResult,
  cacheScope,
  getCached,
  removeCached,
} from '../../foundation/offline/cache';
import type { Row } from '../../foundation/records/rows';
import { jsonRequest } from '../../foundation/requests/transport';
import { STALE_AFTER_MS } from '../../foundation/data/callWhenStale';
import { dayInIndia, isRecent } from '../../foundation/texts/time';
import { REPORT_RANGES, reportPeriodKey, type ReportRange } from './reportRanges';
import { clock } from '../../platform/clock';

type Source<T> = {
  /** The beginning of the report's cache keys. */
  name: string;
  path: string;
  timeoutMs: number;
  /** Throws when the reply holds no report. */
  read: (reply: Row) => T;
};

/**
 * Loads reports that take the back office long to add up. A recent report is taken from memory, unless the
 * user refreshes the page. Without a connection the phone's cached copy is returned.
 */
export function createReportReader<T>({ name, path, timeoutMs, read }: Source<T>) {
  let recentReports = new Map<string, CachedResult<T>>();

  async function fetchReport(range: ReportRange, forceRefresh = false): Promise<CachedResult<T>> {
    const today = dayInIndia();
    const key = `${name}/${range}`;
    const memoryKey = (): string => `${cacheScope()} ${today} ${range}`;
    const known = recentReports.get(memoryKey());
    // Yesterday's report has to be renewed too, because phones that were offline send their sales later.
    if (known && !forceRefresh && isRecent(known.at, STALE_AFTER_MS)) return known;

    const copy = await getCached(key);
    // A cached report of the day before must not be shown as today's.
    if (copy && reportPeriodKey(range, dayInIndia(copy.at)) !== reportPeriodKey(range, today))
      await removeCached(key);

    const reportKey = memoryKey();
    // A request that was sent before `forget` was called must not put its answer into the new map.
    const reportsThen = recentReports;
    const at = clock.now();
    const ask = async (): Promise<T> => {
      const options = { ignoresNetStatus: true, timeoutMs };
      const data = read(await jsonRequest(`${path}?range=${range}`, options));
      if ((reportsThen.get(reportKey)?.at ?? 0) <= at)
        reportsThen.set(reportKey, { data, fromCache: false, at });
      return data;
    };
    return cachedFetchUnlessForced(key, ask, forceRefresh);
  }

  return {
    fetchReport,
    /**
     * Call this after a change that the report shows. Drops all copies, so that the next read asks the back
     * office.
     */
    forget(): void {
      recentReports = new Map();
      for (const { key } of REPORT_RANGES) void removeCached(`${name}/${key}`);
    },
  };
}
