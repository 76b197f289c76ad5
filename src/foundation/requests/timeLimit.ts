import { TimedOutError } from './failures';

/** Waits so long and no longer. Not left to the work itself: a phone that hangs does not hear that it is called off. */
export async function withTimeLimit<T>(
  timeoutMs: number,
  work: Promise<T>,
  callOff?: () => void,
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new TimedOutError(`request timed out after ${Math.round(timeoutMs / 1000)}s`));
      callOff?.();
    }, timeoutMs);
  });
  return Promise.race([work, expiry]).finally(() => clearTimeout(timer));
}
