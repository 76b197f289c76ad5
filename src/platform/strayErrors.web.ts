/** A browser tells of them itself and goes on. */
export const outliveStrayErrors = (): void => {};
