/** Of the 16 ms between two frames: the rest is for whatever else there is to do. */
const PART_MS = 5;

/** As it is at the start: nobody who sets the clock later on stops the work. */
const { setTimeout: later } = globalThis;

/** Until when there is work without a pause. One clock for all: what follows on other work has what that left over. */
let end = 0;

/** Long work begins, or goes on after it waited for something else than a pause. */
export function beginPart(): void {
  const now = performance.now();
  // Shortly after the last part it may still be the same moment.
  if (now > end + PART_MS) end = now + PART_MS;
}

/** Waits, when there was work for a part of a frame, until the screen has had its turn. */
export function pause(): Promise<void> | undefined {
  if (performance.now() < end) return undefined;
  return new Promise((resolve) =>
    later(() => {
      end = performance.now() + PART_MS;
      resolve();
    }),
  );
}
