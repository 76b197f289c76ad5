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
 * A key for the days that a range covers on a given day. A cached report is only shown for the same key. It
 * is empty for the last 7 and 30 days, which hardly differ from one day to the next.
 */
export const reportPeriodKey = (range: ReportRange, day: string): string =>
  range.startsWith('last_') ? '' : range === 'this_month' ? day.slice(0, 7) : day;
