import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNewestWins } from '../../foundation/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { type BookingRange, getBookings } from '../bookings';

type Bookings = Awaited<ReturnType<typeof getBookings>>;

/** What is booked for a range of days, tomorrow at first. Nothing of another range ever stands under it. */
export function useBookings() {
  const [range, setRange] = useState<BookingRange>('tomorrow');
  const [bookings, setBookings] = useState<Bookings | null>(null);
  const [error, setError] = useState('');
  const reads = useNewestWins();
  /** Another range may have been chosen before what was sent has reached the factory. */
  const wantedLast = useRef(range);

  function read(wanted: BookingRange): Promise<void> {
    const isNewest = reads.ask();
    const finish = (loaded: Bookings | null, problem: string): void => {
      if (!isNewest()) return;
      setBookings(loaded);
      setError(problem);
    };
    return getBookings(wanted).then(
      (loaded) => finish(loaded, ''),
      (reason: unknown) => finish(null, reasonOf(reason)),
    );
  }
  const readFirst = useEffectEvent(() => void read(range));
  useEffect(() => readFirst(), []);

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
