import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { keepSame } from '../../foundation/keepSame';
import { useNewestWins } from '../../foundation/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { type BookingRange, getBookings } from './bookings';

type Bookings = Awaited<ReturnType<typeof getBookings>>;

/**
 * What is booked for a range of days, tomorrow at first. Nothing of another range ever stands under it.
 * It is read again when the shop's orders have changed, and when somebody refreshes them.
 */
export function useBookings(liveOrders: unknown, refreshing: boolean) {
  const [range, setRange] = useState<BookingRange>('tomorrow');
  const [bookings, setBookings] = useState<Bookings | null>(null);
  const [error, setError] = useState('');
  const reads = useNewestWins();
  /** Another range may have been chosen before what was sent has reached the factory. */
  const wantedLast = useRef(range);

  function read(wanted: BookingRange, isAskedFor = true): Promise<void> {
    const isNewest = reads.ask();
    const finish = (loaded: Bookings | null, problem: string): void => {
      if (!isNewest()) return;
      setBookings((before) => loaded && keepSame(before, loaded));
      setError(problem);
    };
    return getBookings(wanted).then(
      (loaded) => finish(loaded, ''),
      (reason: unknown) => {
        if (isAskedFor) finish(null, reasonOf(reason));
      },
    );
  }
  const readAfter = useEffectEvent((_news: unknown) => void read(range, !bookings));
  useEffect(() => readAfter(liveOrders), [liveOrders]);
  useEffect(() => {
    if (refreshing) readAfter(refreshing);
  }, [refreshing]);

  function show(wanted: BookingRange): void {
    wantedLast.current = wanted;
    setRange(wanted);
    setBookings(null);
    setError('');
    void read(wanted);
  }

  return {
    range,
    bookings,
    error,
    show: (wanted: BookingRange) => wanted !== range && show(wanted),
    /** For another try, from an empty page. */
    retry: () => show(range),
    /** What is shown stays in its place until the news is there. */
    reload: () => read(wantedLast.current),
  };
}
