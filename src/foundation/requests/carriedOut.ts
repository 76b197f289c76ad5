import { isRefusal } from './failures';
import { untilAnswered } from './untilAnswered';

/**
 * Changes something that must not be changed twice. Without a proper answer it may have been changed all the same:
 * `hasHappened` looks, and only what has not is a failure.
 *
 * Whoever says `onSilence` that nobody knows yet has it looked for until somebody does. The others count what could
 * not be seen as not done.
 */
export async function carriedOut(
  change: () => Promise<unknown>,
  hasHappened: () => Promise<boolean>,
  onSilence?: () => void,
): Promise<void> {
  try {
    await change();
  } catch (error) {
    if (isRefusal(error)) throw error;
    onSilence?.();
    const seen = onSilence ? untilAnswered(hasHappened) : hasHappened();
    if (!(await seen.catch(() => false))) throw error;
  }
}
