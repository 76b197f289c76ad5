import { isRefusal } from '../foundation/requests/failures';

/**
 * Changes something that costs money. Without a proper answer it may have been changed all the same:
 * `hasHappened` looks, and only what has not is a failure, so that nobody does it twice.
 */
export async function carriedOut(
  change: () => Promise<unknown>,
  hasHappened: () => Promise<boolean>,
): Promise<void> {
  try {
    await change();
  } catch (error) {
    if (isRefusal(error) || !(await hasHappened().catch(() => false))) throw error;
  }
}
