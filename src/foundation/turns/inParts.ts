import { beginPart, pause } from '../../platform/pauses';

/** Looking at the clock costs more than many a step. */
const STEPS_A_LOOK = 16;

/** Work that says with each `yield` that it may wait, and with 'long' that the step took some time. */
export type Work<T> = Generator<'long' | void, T>;

/** Works through something long while the screen goes on answering. What it works on must not change meanwhile. */
export async function inParts<T>(work: Work<T>): Promise<T> {
  beginPart();
  for (;;) {
    for (let step = 0; step < STEPS_A_LOOK; step++) {
      const { done, value } = work.next();
      if (done) return value;
      if (value === 'long') break;
    }
    await pause();
  }
}

/** Makes something of each in a long list. */
export function* each<T, Made>(list: readonly T[], make: (one: T) => Made): Work<Made[]> {
  const made: Made[] = [];
  for (const one of list) {
    made.push(make(one));
    yield;
  }
  return made;
}
