/** Of the 16 ms between two frames: the rest is for whatever else there is to do. */
const PART_MS = 5;
/** Looking at the clock costs more than many a step. */
const STEPS_A_LOOK = 16;

const pause = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

/**
 * Works through something long while the screen goes on answering. The work says with each `yield` that
 * it may wait; what it works on must not change meanwhile.
 */
export async function inParts<T>(work: Generator<void, T>): Promise<T> {
  for (;;) {
    const end = performance.now() + PART_MS;
    do {
      for (let step = 0; step < STEPS_A_LOOK; step++) {
        const { done, value } = work.next();
        if (done) return value;
      }
    } while (performance.now() < end);
    await pause();
  }
}

/** Makes something of each in a long list. */
export function* each<T, Made>(list: readonly T[], make: (one: T) => Made): Generator<void, Made[]> {
  const made: Made[] = [];
  for (const one of list) {
    made.push(make(one));
    yield;
  }
  return made;
}
