/** A browser itself reports uncaught errors and goes on. */
export const surviveUncaughtErrors = (): void => {};
