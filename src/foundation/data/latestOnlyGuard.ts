import { useEffect, useState } from 'react';

/**
 * Guards against stale responses: only the latest request may still change what is shown. Register each request before
 * it is sent, and check the returned function once the response is there:
 *
 *     const isNewest = search.startRequest();
 *     const found = await find(text);
 *     if (isNewest()) show(found);
 */
type LatestOnlyGuard = {
  startRequest(): () => boolean;
  /** Makes all running requests stale. */
  drop(): void;
};

export function createLatestOnlyGuard(): LatestOnlyGuard {
  let newest = 0;
  return {
    startRequest() {
      const request = ++newest;
      return () => request === newest;
    },
    drop() {
      newest++;
    },
  };
}

/** The same for a component. All requests become stale when it unmounts. */
export function useLatestOnlyGuard(): LatestOnlyGuard {
  const [guard] = useState(createLatestOnlyGuard);
  useEffect(() => guard.drop, [guard]);
  return guard;
}
