import { create } from 'zustand';
import { readStoredValue, storeValue } from '../../foundation/storage/storedValue';
import { createListStore } from '../../foundation/storage/createListStore';
import { dayInIndia, dayLabel } from '../../foundation/texts/time';
import type { LabelRoll } from '../labelRolls';
import { clock } from '../../platform/clock';

export type RecentLabel = {
  type: LabelRoll['key'];
  productId: number;
  qualityId: number;
  /** 0 for loose goods. */
  variationId: number;
  title: string;
  copies: number;
  /** In milliseconds since the epoch. */
  printedAt: number;
};

/** What this phone has printed on one day. */
export type LabelDay = {
  /** YYYY-MM-DD */
  date: string;
  totalLabels: number;
  totalJobs: number;
  lastPrintedTitle?: string;
  lastPrintedCopies?: number;
  lastPrintedAt?: number;
};

const RECENT_COUNT = 8;
const DAY_KEY = '@kvr_label_daily_stats';

const recentStore = createListStore<RecentLabel>(
  '@kvr_label_recent',
  (entry) => typeof entry?.printedAt === 'number',
);

const emptyDay = (date = dayInIndia()): LabelDay => ({ date, totalLabels: 0, totalJobs: 0 });

/** The labels that were printed last, the newest first, and the totals of one day. */
export const useLabelHistory = create<{ recent: RecentLabel[]; day: LabelDay }>(() => ({
  recent: [],
  day: emptyDay(),
}));

/** "12m ago", "3h ago" and, after 24 hours, "5 Jan". */
export function printedAgo(printedAt: number, now = clock.now()): string {
  const minutes = Math.floor((now - printedAt) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours}h ago` : dayLabel(new Date(printedAt));
}

/** The totals of today: zero if the stored ones are from an earlier day. */
export const todaysLabelCounts = (day: LabelDay, today = dayInIndia()): LabelDay =>
  day.date === today ? day : emptyDay(today);

function keepDay(day: LabelDay): void {
  useLabelHistory.setState({ day });
  storeValue(DAY_KEY, day);
}

export async function loadLabelHistory(): Promise<void> {
  const recent = await recentStore.read().catch(() => []);
  const kept = await readStoredValue<LabelDay>(DAY_KEY);
  useLabelHistory.setState(({ day }) => ({ recent, day: day.totalJobs ? day : (kept ?? day) }));
}

const isSame = (one: RecentLabel, other: RecentLabel): boolean =>
  one.type === other.type &&
  one.productId === other.productId &&
  one.qualityId === other.qualityId &&
  one.variationId === other.variationId;

/** Records printed labels, and returns how many this phone has printed today. */
export function recordPrintedLabels(printed: RecentLabel): number {
  const day = todaysLabelCounts(useLabelHistory.getState().day);
  const { title, copies, printedAt } = printed;
  const totalLabels = day.totalLabels + copies;
  keepDay({
    ...day,
    totalLabels,
    totalJobs: day.totalJobs + 1,
    lastPrintedTitle: title,
    lastPrintedCopies: copies,
    lastPrintedAt: printedAt,
  });
  recentStore
    .change((recent) => [printed, ...recent.filter((one) => !isSame(one, printed))].slice(0, RECENT_COUNT))
    .then(
      (recent) => useLabelHistory.setState({ recent }),
      () => {},
    );
  return totalLabels;
}

export const resetLabelCount = (): void => keepDay(emptyDay());
