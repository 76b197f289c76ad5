import { Children, type ReactNode, startTransition, useEffect, useState } from 'react';

/** Draws its parts one after another, so that a page that opens on a slow phone leaves room for other work between them. */
export function InTurn({ children }: { children: ReactNode }) {
  const parts = Children.toArray(children);
  const [drawn, setDrawn] = useState(1);
  const isWhole = drawn >= parts.length;
  useEffect(() => {
    if (!isWhole) startTransition(() => setDrawn(drawn + 1));
  }, [isWhole, drawn]);
  return parts.slice(0, drawn);
}
