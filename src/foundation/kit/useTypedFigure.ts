import { useState } from 'react';
import type { Reads } from './TextInput';

/**
 * The text of a box for a figure that something else changes too: "5×", "+10 %", the next bill's tab. What somebody
 * types stands letter by letter until they leave the box, and no longer than the figure is what it came to.
 */
export function useTypedFigure(figure: number | string, shown: string, reads: Reads) {
  const [typed, setTyped] = useState<{ text: string; cameTo?: number | string } | null>(null);
  // Drawn for the first time since a key was pressed: this is what it came to.
  if (typed && typed.cameTo === undefined) setTyped({ ...typed, cameTo: figure });
  else if (typed && typed.cameTo !== figure) setTyped(null);
  const isStill = !!typed && (typed.cameTo ?? figure) === figure;
  return {
    text: isStill ? typed.text : shown,
    isTyping: isStill,
    type: (text: string): void => setTyped({ text }),
    /** What nobody can read stays, for the way on to ask about. */
    leave: (): void => setTyped((now) => (now && reads(now.text).is === 'unclear' ? now : null)),
    drop: (): void => setTyped(null),
  };
}
