/** A browser itself reports uncaught errors and goes on. */
export const outliveStrayErrors = (): void => {};
