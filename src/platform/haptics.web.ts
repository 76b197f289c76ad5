/**
 * In a browser, each kind of feedback does nothing.
 */
const nothing = (): void => {};

export const haptics = {
  selection: nothing,
  light: nothing,
  medium: nothing,
  heavy: nothing,
  success: nothing,
  warning: nothing,
  error: nothing,
};
