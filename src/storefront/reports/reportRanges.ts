/** The days that a report may be about, as the back office and the page call them. */
export const REPORT_RANGES = [
  { key: 'today', text: 'Today' },
  { key: 'yesterday', text: 'Yesterday' },
  { key: 'last_7d', text: 'Last 7D' },
  { key: 'this_month', text: 'This Month' },
  { key: 'last_30d', text: 'Last 30D' },
] as const;

export type ReportRange = (typeof REPORT_RANGES)[number]['key'];

/** What makes a range another one on another day. The last 7 and 30 days only move on a little. */
export const daysMeant = (range: ReportRange, day: string): string =>
  range.startsWith('last_') ? '' : range === 'this_month' ? day.slice(0, 7) : day;
