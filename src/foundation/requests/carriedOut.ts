import { isRefusal } from './failures';
import { untilAnswered } from './untilAnswered';

/**
 * Changes something that must not be changed twice. Without a proper answer it may have been changed all the same:
 * `hasHappened` looks for a while, and what was not seen to be done is a failure. `onSilence` hears that nobody knows yet.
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
    if (!(await untilAnswered(hasHappened).catch(() => false))) throw error;
  }
}
