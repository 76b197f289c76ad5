import { TimedOutError } from './failures';

type Options = { cancel?: () => void; message?: string };

/**
 * Rejects with a TimedOutError if `work` takes longer, and calls `cancel` to stop it. Does not wait until `work`
 * has stopped, because a request on a phone can hang and ignore `cancel`.
 */
export async function withTimeout<T>(
  timeoutMs: number,
  work: Promise<T>,
  { cancel, message = `request timed out after ${Math.round(timeoutMs / 1000)}s` }: Options = {},
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new TimedOutError(message));
      cancel?.();
    }, timeoutMs);
  });
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer));
}
