/**
 * Runs one call at a time. Calls made while one is running get the result of that one, and their own arguments are
 * ignored.
 */
export function singleFlight<T, Args extends unknown[]>(
  run: (...args: Args) => Promise<T>,
): (...args: Args) => Promise<T> {
  let running: Promise<T> | null = null;
  return (...args) => {
    running ??= run(...args).finally(() => {
      running = null;
    });
    return running;
  };
}
