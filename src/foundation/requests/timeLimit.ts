import { TimedOutError } from './failures';

type Ending = { callOff?: () => void; words?: string };

/** Waits so long and no longer. Not left to the work itself: a phone that hangs does not hear that it is called off. */
export async function withTimeLimit<T>(
  timeoutMs: number,
  work: Promise<T>,
  { callOff, words = `request timed out after ${Math.round(timeoutMs / 1000)}s` }: Ending = {},
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new TimedOutError(words));
      callOff?.();
    }, timeoutMs);
  });
  return Promise.race([work, expiry]).finally(() => clearTimeout(timer));
}
