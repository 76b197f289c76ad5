import { isRefusal } from './failures';
import { withTimeLimit } from './timeLimit';

const FIRST_PAUSE_MS = 500;

/** Whoever waits to see how something ended waits no longer than this: then he goes on without knowing. */
const PATIENCE_MS = 10_000;

/**
 * Looks until the back office has answered, be it with a refusal: a look without a proper answer says nothing. Fails when
 * none comes for a while.
 */
export async function untilAnswered<T>(look: () => Promise<T>): Promise<T> {
  let isOver = false;
  async function answer(): Promise<T> {
    for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs *= 2) {
      try {
        return await look();
      } catch (error) {
        if (isRefusal(error) || isOver) throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
    }
  }
  return withTimeLimit(PATIENCE_MS, answer()).finally(() => (isOver = true));
}
