/**
 * Holds have no effect in a browser, so the screen may turn off.
 */
export const keepAwake = {
  hold: (_name: string): void => {},
  release: (_name: string): void => {},
};
