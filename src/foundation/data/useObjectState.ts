import { useState } from 'react';

/** `useState` for an object. The setter merges the given fields into it: `change({ note })`. */
export function useObjectState<State extends object>(
  initial: State | (() => State),
): [state: State, change: (patch: Partial<State>) => void] {
  const [state, setState] = useState(initial);
  return [state, (patch) => setState((previous) => ({ ...previous, ...patch }))];
}
