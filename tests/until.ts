// The real timer, which runs even when a test has stopped the clock.
const realTimeout = globalThis.setTimeout;
const LOOK_MS = 5;
const PATIENCE_MS = 15_000;

const shortPause = (): Promise<unknown> => new Promise((resolve) => realTimeout(resolve, LOOK_MS));

/**
 * Waits until a condition is met that no text on the screen shows, and then until the app has no timers without a
 * delay left.
 */
export async function until(isSo: () => unknown): Promise<void> {
  const end = nodeNow() + PATIENCE_MS;
  while (!(await isSo())) {
    if (nodeNow() > end) throw new Error(`It did not happen in time: ${String(isSo)}`);
    await shortPause();
  }
  // Components that were just rendered start their timers a little later, on a busy machine even more so.
  do await shortPause();
  while (partsToCome.size);
}
