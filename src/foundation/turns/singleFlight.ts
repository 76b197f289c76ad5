/** Runs one call at a time: whoever calls while one is under way gets that one's answer. */
export function singleFlight<T, How extends unknown[]>(
  run: (...how: How) => Promise<T>,
): (...how: How) => Promise<T> {
  let running: Promise<T> | null = null;
  return (...how) => {
    running ??= run(...how).finally(() => {
      running = null;
    });
    return running;
  };
}
