/** What comes of something, or null as soon as nobody waits for it any more. It goes on all the same. */
export const whileWaited = <T>(work: Promise<T>, left?: Promise<void>): Promise<{ is: T } | null> =>
  Promise.race([work.then((is) => ({ is })), ...(left ? [left.then(() => null)] : [])]);
