import { useState } from 'react';
import { useNow } from '../../foundation/data/useNow';
import { usePageData } from '../../foundation/data/usePageData';
import {
  fetchDashboard,
  fetchTrend,
  getCachedDashboard,
  type TrendRange,
  useHeldDashboard,
  useHeldTrend,
} from './dashboard';

/** The sales trend of the chosen range. The chart before it stays until it is there. */
function useTrend(active: boolean, range: TrendRange) {
  const page = usePageData({
    active: true,
    what: range,
    read: fetchTrend,
    otherwise: '',
    followsLine: active,
  });
  const chosen = useHeldTrend(range);
  const [former, setFormer] = useState(chosen);
  if (chosen && chosen !== former) setFormer(chosen);
  return {
    trend: chosen ?? former,
    /** The chart on show is another range's, or there is none. */
    isWaiting: !chosen,
    failed: !!page.error && !chosen,
    reload: page.reload,
  };
}

/** The owner's figures: asked for whenever the page comes up, and whenever somebody wants them fresh. */
export function useHome(active: boolean) {
  const [range, show] = useState<TrendRange>('this_month');
  const now = useNow(60_000);
  const figures = useHeldDashboard();
  const trend = useTrend(active, range);
  const { error, refreshing, refresh } = usePageData({
    active,
    what: range,
    // What the phone had stored is no reason not to ask.
    read: (_range, isAskedFor) => fetchDashboard(isAskedFor || getCachedDashboard()?.storedAt !== undefined),
    otherwise: 'Could not load home data',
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

export type Home = ReturnType<typeof useHome>;
