import { waitForAnswers } from './phoneFetch';

/**
 * Waits until all requests are finished, including those of `doing`. For requests after which nothing changes
 * that a test could wait for.
 */
export async function settle(doing?: () => unknown): Promise<void> {
  await doing?.();
  await waitForAnswers();
}
