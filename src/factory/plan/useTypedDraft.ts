import { useState } from 'react';

/**
 * State that changes as a whole when a quantity is typed, such as a plan that is scaled. Each keystroke starts from
 * the state at the time when the field got the focus. Otherwise typing "1500" would first scale everything to 1, and
 * the next digits would build on its rounding errors.
 */
export function useTypedDraft<T>(makeInitial: () => T) {
  const [{ draft }, set] = useState(() => {
    const initial = makeInitial();
    return { draft: initial, before: initial };
  });
  return {
    draft,
    /** Call this when a field gets the focus. */
    focus: () => set((now) => ({ draft: now.draft, before: now.draft })),
    type: (alter: (before: T) => T) => set(({ before }) => ({ draft: alter(before), before })),
    /** For changes that are not typed, such as a tap on a button. */
    change: (alter: (draft: T) => T) =>
      set((now) => {
        const next = alter(now.draft);
        return { draft: next, before: next };
      }),
  };
}
