/** A browser has no native ringing layer. */
export const listenToRings = (): (() => void) => () => {};
