/** Of the 16 ms between two frames: the rest is for whatever else there is to do. */
const PART_MS = 5;

/** For long work: waits, whenever it has gone on for a part of a frame, until the screen has had its turn. */
export function pauses(): () => Promise<void> | undefined {
  let end = performance.now() + PART_MS;
  return () => {
    if (performance.now() < end) return undefined;
    return new Promise((resolve) =>
      setTimeout(() => {
        end = performance.now() + PART_MS;
        resolve();
      }),
    );
  };
}
