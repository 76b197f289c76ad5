import { beginWorkSlice, pauseIfDue } from '../../platform/workSlices';

/** Steps between two looks at the clock, as asking for the time can take longer than a step. */
const STEPS_PER_CLOCK_CHECK = 16;

/**
 * Long work as a generator that can be interrupted at each `yield`. `yield 'long'` says that the step before it was a
 * long one, so that the clock is checked at once.
 */
export type SlicedWork<T> = Generator<'long' | void, T>;

/**
 * Runs long work in short time slices, so that the JavaScript thread stays free for taps and rendering. The data it
 * works on must not change before it has ended.
 */
export async function runInSlices<T>(work: SlicedWork<T>): Promise<T> {
  beginWorkSlice();
  for (;;) {
    for (let step = 0; step < STEPS_PER_CLOCK_CHECK; step++) {
      const { done, value } = work.next();
      if (done) return value;
      if (value === 'long') break;
    }
    await pauseIfDue();
  }
}

/** `Array.map` for a long list, which can be interrupted after each entry. */
export function* mapInSlices<T, Result>(
  list: readonly T[],
  map: (entry: T, index: number) => Result,
): SlicedWork<Result[]> {
  const results: Result[] = [];
  let index = 0;
  for (const entry of list) {
    results.push(map(entry, index++));
    yield;
  }
  return results;
}
