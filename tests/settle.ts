import { waitForAnswers } from './phoneFetch';

/**
 * Waits until all requests are finished, including those of `doing`. For requests that change nothing on the
 * screen, so that a test has nothing else to wait for.
 */
export async function settle(doing?: () => unknown): Promise<void> {
  await doing?.();
  await waitForAnswers();
}
