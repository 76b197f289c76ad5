/** The ranges of days that a report can cover: `key` is sent to the back office, `text` is shown. */
export const REPORT_RANGES = [
  { key: 'today', text: 'Today' },
  { key: 'yesterday', text: 'Yesterday' },
  { key: 'last_7d', text: 'Last 7D' },
  { key: 'this_month', text: 'This Month' },
  { key: 'last_30d', text: 'Last 30D' },
] as const;

export type ReportRange = (typeof REPORT_RANGES)[number]['key'];

/**
 * Identifies the days that a range means on this day, for example the month of "this month". A cached report is only
 * shown as long as this key is the same. For the last 7 and 30 days the key is always empty, because these reports
 * hardly change from one day to the next.
 */
export const reportPeriodKey = (range: ReportRange, day: string): string =>
  range.startsWith('last_') ? '' : range === 'this_month' ? day.slice(0, 7) : day;
