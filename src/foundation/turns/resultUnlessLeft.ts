/**
 * The result of `work`, or null if `left` resolves first because the caller no longer waits. The work itself is not
 * cancelled.
 */
export const resultUnlessLeft = <T>(work: Promise<T>, left?: Promise<void>): Promise<{ value: T } | null> =>
  Promise.race([work.then((value) => ({ value })), ...(left ? [left.then(() => null)] : [])]);
