import { Children, type ReactNode, startTransition, useEffect, useState } from 'react';

/** Mounts its children one after another, so that opening a page does not block a slow phone for long. */
export function StaggeredMount({ children }: { children: ReactNode }) {
  const items = Children.toArray(children);
  const [mountedCount, setMountedCount] = useState(1);
  // Once all children are mounted there is no limit, so that adding one later does not unmount another.
  const nextCount = mountedCount < items.length ? mountedCount + 1 : Infinity;
  useEffect(() => {
    if (mountedCount < nextCount) startTransition(() => setMountedCount(nextCount));
  }, [mountedCount, nextCount]);
  return items.slice(0, mountedCount);
}
