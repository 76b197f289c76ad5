import { isRefusal } from './failures';
import { withTimeout } from './withTimeout';

const FIRST_PAUSE_MS = 500;

/** The user is waiting meanwhile, so give up after this time. */
const TIMEOUT_MS = 10_000;

/**
 * Repeats a request, with growing pauses, until the back office answers. A refusal counts as an answer and is thrown.
 * Throws a TimedOutError if there is no usable answer within 10 seconds.
 */
export async function retryUntilAnswered<T>(request: () => Promise<T>): Promise<T> {
  let hasTimedOut = false;
  async function retry(): Promise<T> {
    for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs *= 2) {
      try {
        return await request();
      } catch (error) {
        if (isRefusal(error) || hasTimedOut) throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
    }
  }
  return withTimeout(TIMEOUT_MS, retry()).finally(() => (hasTimedOut = true));
}
