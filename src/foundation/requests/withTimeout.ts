import { TimedOutError } from './failures';

type Options = { callOff?: () => void; words?: string };

/**
 * Rejects with a TimedOutError if `work` takes longer, and calls `callOff` to cancel it. Does not wait for the
 * cancelling, as a request on a phone can hang without reacting to that.
 */
export async function withTimeout<T>(
  timeoutMs: number,
  work: Promise<T>,
  { callOff, words = `request timed out after ${Math.round(timeoutMs / 1000)}s` }: Options = {},
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new TimedOutError(words));
      callOff?.();
    }, timeoutMs);
  });
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer));
}
