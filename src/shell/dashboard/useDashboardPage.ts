import { useState } from 'react';
import { useNow } from '../../foundation/data/useNow';
import { usePageData } from '../../foundation/data/usePageData';
import {
  fetchDashboard,
  fetchTrend,
  getCachedDashboard,
  type TrendRange,
  useCachedDashboard,
  useCachedTrend,
} from './dashboard';

/** The sales trend for a range of days. The previous chart stays until the new one has loaded. */
function useTrend(active: boolean, range: TrendRange) {
  const page = usePageData({
    active: true,
    params: range,
    read: fetchTrend,
    fallbackError: '',
    retriesOnReconnect: active,
  });
  const chosen = useCachedTrend(range);
  const [former, setFormer] = useState(chosen);
  if (chosen && chosen !== former) setFormer(chosen);
  return {
    trend: chosen ?? former,
    /** Whether the chart on screen belongs to another range, or there is none yet. */
    isWaiting: !chosen,
    failed: !!page.error && !chosen,
    reload: page.reload,
  };
}

/** The owner's figures. They are loaded when the page opens and when somebody asks for fresh ones. */
export function useDashboardPage(active: boolean) {
  const [range, show] = useState<TrendRange>('this_month');
  const now = useNow(60_000);
  const figures = useCachedDashboard();
  const trend = useTrend(active, range);
  const { error, refreshing, refresh } = usePageData({
    active,
    params: range,
    // If the last figures came from the phone's copy, always ask the back office again.
    read: (_range, forceRefresh) =>
      fetchDashboard(forceRefresh || getCachedDashboard()?.storedAt !== undefined),
    fallbackError: 'Could not load home data',
  });

  return {
    figures,
    now,
    error,
    refreshing,
    refresh(): void {
      refresh();
      void trend.reload();
    },
    trend: { ...trend, range, show },
  };
}

export type DashboardPage = ReturnType<typeof useDashboardPage>;
