import { useState } from 'react';

/** State with several parts, of which a change names those that are new: `change({ note })`. */
export function useParts<State extends object>(
  first: State | (() => State),
): [state: State, change: (parts: Partial<State>) => void] {
  const [state, setState] = useState(first);
  return [state, (parts) => setState((now) => ({ ...now, ...parts }))];
}
