/**
 * A mutex: the returned function runs async tasks one after another, in the order of the calls. A failed task does not
 * stop the next one.
 */
export function createMutex(): <T>(task: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => {});
    return result;
  };
}
