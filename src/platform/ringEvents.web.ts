/** A browser has no native ringing module. */
export const listenToRings = (): (() => void) => () => {};
