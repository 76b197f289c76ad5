/** How much of each frame's 16 ms is used for work. The rest is for drawing and input. */
const SLICE_MS = 5;

/** The real `setTimeout`, so that tests with a fake clock do not stop the work. */
const { setTimeout: realTimeout } = globalThis;

/**
 * When the next pause is due. All long work shares this time, so that two tasks in a row do not hold up the page for
 * twice as long.
 */
let pauseDue = 0;

/**
 * Call this when long work begins, and when it continues after it has waited for anything other than `pauseIfDue`.
 */
export function beginWorkSlice(): void {
  const now = performance.now();
  // Work that follows directly on other work gets only the time that is left.
  if (now > pauseDue + SLICE_MS) pauseDue = now + SLICE_MS;
}

/**
 * Call this again and again during long work. When the time is used up, it waits until the browser has drawn and
 * handled input.
 */
export function pauseIfDue(): Promise<void> | undefined {
  if (performance.now() < pauseDue) return undefined;
  return new Promise((resolve) =>
    realTimeout(() => {
      pauseDue = performance.now() + SLICE_MS;
      resolve();
    }),
  );
}
