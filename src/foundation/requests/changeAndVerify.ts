import { isRefusal } from './failures';
import { retryUntilAnswered } from './retryUntilAnswered';

/**
 * Makes a change that must not be made twice. If there is no usable answer, the change may have been made all the same:
 * `onNoAnswer` is called, and `hasHappened` then asks the back office for some seconds. Throws the original error
 * unless that confirms the change.
 */
export async function changeAndVerify(
  change: () => Promise<unknown>,
  hasHappened: () => Promise<boolean>,
  onNoAnswer?: () => void,
): Promise<void> {
  try {
    await change();
  } catch (error) {
    if (isRefusal(error)) throw error;
    onNoAnswer?.();
    if (!(await retryUntilAnswered(hasHappened).catch(() => false))) throw error;
  }
}
