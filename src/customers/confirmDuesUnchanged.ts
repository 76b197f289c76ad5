import type { AwaitedQuestion } from '../foundation/alerts/alertStore';
import { confirmWithLatest } from '../foundation/forms/confirmWithLatest';
import { rupees } from '../foundation/texts/amounts';
import { roundPaise } from '../foundation/texts/numbers';

/** A balance as part of a sentence, such as "₹300 baaki" or "₹80 advance". */
function balanceText(owed: number): string {
  if (!owed) return 'kuch baaki nahi';
  return `${rupees(Math.abs(owed))} ${owed > 0 ? 'baaki' : 'advance'}`;
}

/**
 * Reads a balance again right before money is taken or paid, because a colleague may have changed it since it
 * was shown. If it has changed, tells the user to check the amount and save again, and returns false.
 */
export async function confirmDuesUnchanged(
  name: string,
  shown: number,
  readNow: () => Promise<number>,
): Promise<boolean> {
  const ask = (owed: number): AwaitedQuestion<never> | 'same' =>
    // A balance that was added up may be 3.3000000000000003.
    roundPaise(owed) === roundPaise(shown)
      ? 'same'
      : {
          title: 'Baaki badal gaya hai',
          message: `${name}: ${balanceText(shown)} tha, ab ${balanceText(owed)}. Amount dekhkar dobara save kijiye.`,
          answers: {},
          leave: 'OK',
        };
  return !!(await confirmWithLatest(shown, readNow, ask));
}
