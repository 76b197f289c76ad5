import { useEffect, useEffectEvent, useState } from 'react';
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

  function read(wanted: BookingRange): void {
    const isNewest = reads.ask();
    getBookings(wanted).then(
      (loaded) => isNewest() && setBookings(loaded),
      (reason: unknown) => isNewest() && setError(reasonOf(reason)),
    );
  }
  const readFirst = useEffectEvent(() => read(range));
  useEffect(() => readFirst(), []);

  function show(wanted: BookingRange): void {
    setRange(wanted);
    setBookings(null);
    setError('');
    read(wanted);
  }

  return {
    range,
    bookings,
    error,
    show: (wanted: BookingRange) => wanted !== range && show(wanted),
    reload: () => show(range),
  };
}
