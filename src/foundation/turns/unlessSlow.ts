/** What comes of something that may take long, or undefined once that time is over. It goes on all the same. */
export function unlessSlow<T>(ms: number, work: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLong = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), ms);
  });
  return Promise.race([work, tooLong]).finally(() => clearTimeout(timer));
}
