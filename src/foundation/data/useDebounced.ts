import { useEffect, useState } from 'react';

/** A value once it has stayed the same for so long: whoever types is left to finish the word. Without a pause it counts at once. */
export function useDebounced<T>(value: T, pauseMs: number): T {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const pause = setTimeout(() => setSettled(value), pauseMs);
    return () => clearTimeout(pause);
  }, [value, pauseMs]);
  return pauseMs ? settled : value;
}
