import { useEffect, useState } from 'react';

/**
 * The value once it has not changed for `pauseMs`, for example a search text while somebody types. With 0 it is
 * returned at once.
 */
export function useDebounced<T>(value: T, pauseMs: number): T {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), pauseMs);
    return () => clearTimeout(timer);
  }, [value, pauseMs]);
  return pauseMs ? settled : value;
}
