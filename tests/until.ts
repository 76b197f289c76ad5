// It passes also where a test has stopped the clock.
const realTimeout = globalThis.setTimeout;
const LOOK_MS = 5;
const PATIENCE_MS = 15_000;

const aMoment = (): Promise<unknown> => new Promise((resolve) => realTimeout(resolve, LOOK_MS));

/** Waits for something that no text on the screen tells, and lets the app do what follows from it at once. */
export async function until(isSo: () => unknown): Promise<void> {
  const end = nodeNow() + PATIENCE_MS;
  while (!(await isSo())) {
    if (nodeNow() > end) throw new Error(`It did not happen in time: ${String(isSo)}`);
    await aMoment();
  }
  // What has just been drawn starts its timers in a turn of its own, which a busy machine may bring later.
  do await aMoment();
  while (partsToCome.size);
}
