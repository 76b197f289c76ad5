import { useState } from 'react';
import type { FieldReader } from './TextInput';

/**
 * The text of a number field whose value can also change in other ways, such as through a "+10 %" button.
 * What the user types stays as typed until the field loses focus or the value changes otherwise.
 */
export function useNumberText(value: number | string, formatted: string, reads: FieldReader) {
  const [typed, setTyped] = useState<{ text: string; result?: number | string } | null>(null);
  // The first render after a keystroke: this value is the result of the typed text.
  if (typed && typed.result === undefined) setTyped({ ...typed, result: value });
  else if (typed && typed.result !== value) setTyped(null);
  const isStillTyped = !!typed && (typed.result ?? value) === value;
  return {
    text: isStillTyped ? typed.text : formatted,
    isTyping: isStillTyped,
    type: (text: string): void => setTyped({ text }),
    /**
     * Call it when the field loses focus. An unclear text stays, so that the user can be asked about it
     * later.
     */
    onBlur: (): void => setTyped((now) => (now && reads(now.text).is === 'unclear' ? now : null)),
    drop: (): void => setTyped(null),
  };
}
