const nothing = (): void => {};

export const haptics = {
  selection: nothing,
  light: nothing,
  medium: nothing,
  success: nothing,
  warning: nothing,
  error: nothing,
};
