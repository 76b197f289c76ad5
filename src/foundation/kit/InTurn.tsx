import { Children, type ReactNode, startTransition, useEffect, useState } from 'react';

/** Draws its parts one after another, so that a page that opens on a slow phone leaves room for other work between them. */
export function InTurn({ children }: { children: ReactNode }) {
  const parts = Children.toArray(children);
  const [drawn, setDrawn] = useState(1);
  // Once all have been drawn, one that is added later takes no other's turn.
  const next = drawn < parts.length ? drawn + 1 : Infinity;
  useEffect(() => {
    if (drawn < next) startTransition(() => setDrawn(next));
  }, [drawn, next]);
  return parts.slice(0, drawn);
}
