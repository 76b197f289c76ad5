import { useState } from 'react';

/**
 * Something that typed quantities change as a whole, such as a plan. Each keystroke starts from how it
 * stood when its field got the focus: the 1 of a 1500 would otherwise leave its rounding in what the 5 finds.
 */
export function useTypedDraft<T>(first: () => T) {
  const [{ draft }, set] = useState(() => {
    const begun = first();
    return { draft: begun, before: begun };
  });
  return {
    draft,
    /** A field got the focus. */
    focus: () => set((now) => ({ draft: now.draft, before: now.draft })),
    type: (alter: (before: T) => T) => set(({ before }) => ({ draft: alter(before), before })),
    /** Any other change than by typing. */
    change: (alter: (draft: T) => T) =>
      set((now) => {
        const next = alter(now.draft);
        return { draft: next, before: next };
      }),
  };
}
