import { useEffect, useEffectEvent, useState } from 'react';
import { useNewestWins } from '../../foundation/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { fetchDashboard, fetchTrend, type TrendRange, useHeldDashboard, useHeldTrend } from './dashboard';

/** The sales trend of the chosen range. The chart before it stays until it is there. */
function useTrend() {
  const [range, setRange] = useState<TrendRange>('this_month');
  const [formerRange, setFormerRange] = useState<TrendRange>('this_month');
  const [failed, setFailed] = useState(false);
  const asked = useNewestWins();
  const chosen = useHeldTrend(range);
  const former = useHeldTrend(formerRange);

  function read(wanted: TrendRange): void {
    const isNewest = asked.ask();
    fetchTrend(wanted).catch(() => {
      if (isNewest()) setFailed(true);
    });
  }
  const readFirst = useEffectEvent(() => read(range));
  useEffect(() => readFirst(), []);

  function show(wanted: TrendRange): void {
    if (chosen) setFormerRange(range);
    setRange(wanted);
    setFailed(false);
    read(wanted);
  }

  return {
    range,
    trend: chosen ?? former,
    /** The chart on show is another range's, or there is none. */
    isWaiting: !chosen,
    failed: failed && !chosen,
    show,
    reload: () => show(range),
  };
}

/** The owner's figures: asked for whenever the page comes up, and whenever somebody wants them fresh. */
export function useHome(active: boolean) {
  const [refreshing, setRefreshing] = useState(false);
  const [error, setError] = useState('');
  const [hour, setHour] = useState(() => new Date().getHours());
  const asked = useNewestWins();
  const figures = useHeldDashboard();
  const trend = useTrend();

  function load(force: boolean): void {
    const isNewest = asked.ask();
    const finish = (problem: string): void => {
      if (!isNewest()) return;
      setError(problem);
      setRefreshing(false);
      setHour(new Date().getHours());
    };
    fetchDashboard(force).then(
      () => finish(''),
      (failure: unknown) => finish(reasonOf(failure, 'Could not load home data')),
    );
  }
  const loadShown = useEffectEvent(() => load(false));
  useEffect(() => {
    if (active) loadShown();
  }, [active]);

  return {
    figures,
    hour,
    error,
    refreshing,
    refresh: () => {
      setRefreshing(true);
      load(true);
      trend.reload();
    },
    trend: {
      ...trend,
      show: (range: TrendRange) => {
        trend.show(range);
        load(false);
      },
    },
  };
}

export type Home = ReturnType<typeof useHome>;
