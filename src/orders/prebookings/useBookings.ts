import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { keepSame } from '../../foundation/data/keepSame';
import { usePageData } from '../../foundation/data/usePageData';
import { type BookingRange, getBookings } from '../../factory/plan/bookings';

type Bookings = Awaited<ReturnType<typeof getBookings>>;

/**
 * What is booked for a range of days, tomorrow at first. Nothing of another range ever stands under it.
 * It is read again when the shop's orders have changed, and when somebody refreshes them.
 */
export function useBookings(active: boolean, liveOrders: unknown, refreshing: boolean) {
  const [range, show] = useState<BookingRange>('tomorrow');
  const known = useRef<Bookings>(undefined);
  const page = usePageData({
    active,
    what: range,
    read: async (wanted) => (known.current = keepSame(known.current, await getBookings(wanted))),
    otherwise: '',
  });
  // The first reading needs no second one beside it.
  const readAfter = useEffectEvent((_news: unknown) => (page.data || page.error) && void page.reload());
  useEffect(() => void readAfter(liveOrders), [liveOrders]);
  useEffect(() => {
    if (refreshing) readAfter(refreshing);
  }, [refreshing]);

  return {
    range,
    bookings: page.isFormer ? undefined : page.data,
    error: page.error,
    show,
    /** For another try, from an empty page. */
    retry: page.reload,
    /** What is shown stays in its place until the news is there. */
    catchUp: page.catchUp,
  };
}
