import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { reuseUnchanged } from '../../foundation/data/reuseUnchanged';
import { usePageData } from '../../foundation/data/usePageData';
import { type BookingRange, getBookings } from '../../factory/plan/bookings';

type Bookings = Awaited<ReturnType<typeof getBookings>>;

/**
 * The bookings for a range of days, at first for tomorrow. After a change of the range, the previous range's
 * bookings are not shown any more. The bookings are loaded again when the shop's orders change or somebody
 * refreshes the page.
 */
export function useBookings(active: boolean, liveOrders: unknown, refreshing: boolean) {
  const [range, show] = useState<BookingRange>('tomorrow');
  const known = useRef<Bookings>(undefined);
  const page = usePageData({
    active,
    params: range,
    read: async (wanted) => (known.current = reuseUnchanged(known.current, await getBookings(wanted))),
    fallbackError: '',
  });
  // No second request while the first one is still running.
  const reloadIfLoaded = useEffectEvent((_news: unknown) => (page.data || page.error) && void page.reload());
  useEffect(() => void reloadIfLoaded(liveOrders), [liveOrders]);
  useEffect(() => {
    if (refreshing) reloadIfLoaded(refreshing);
  }, [refreshing]);

  return {
    range,
    bookings: page.isPreviousData ? undefined : page.data,
    error: page.error,
    show,
    /** For the "Retry" button that the page shows when no bookings could be loaded. */
    retry: page.reload,
    /** Loads the bookings again and keeps the current ones on screen until then. */
    catchUp: page.reloadUntilAnswered,
  };
}
