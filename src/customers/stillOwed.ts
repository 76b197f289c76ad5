import type { Question } from '../foundation/alerts/alertStore';
import { finalAnswer } from '../foundation/forms/finalAnswer';
import { rupees } from '../foundation/texts/amounts';

/** A balance in the middle of a sentence. */
function said(owed: number): string {
  if (!owed) return 'kuch baaki nahi';
  return `${rupees(Math.abs(owed))} ${owed > 0 ? 'baaki' : 'advance'}`;
}

/**
 * Whether a balance is still what stands before somebody who is about to take or pay money for it: a colleague may have
 * taken the same dues by now, or sold goods for the same advance. Where it has changed they are told, look at their
 * amount, and save again.
 */
export async function isStillOwed(
  name: string,
  shown: number,
  readNow: () => Promise<number>,
): Promise<boolean> {
  const ask = (owed: number): Question<never> | 'same' =>
    owed === shown
      ? 'same'
      : {
          title: 'Baaki badal gaya hai',
          message: `${name}: ${said(shown)} tha, ab ${said(owed)}. Amount dekhkar dobara save kijiye.`,
          answers: {},
          leave: 'OK',
        };
  return !!(await finalAnswer(shown, readNow, ask));
}
