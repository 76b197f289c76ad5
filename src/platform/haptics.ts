import * as Haptics from 'expo-haptics';

/** Ignores errors, because some phones have no vibration motor or refuse the call. */
const ignoringErrors = (feedback: () => Promise<void>) => () => {
  try {
    feedback().catch(() => {});
  } catch {
    // The native module is missing.
  }
};

export const haptics = {
  selection: ignoringErrors(() => Haptics.selectionAsync()),
  light: ignoringErrors(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)),
  medium: ignoringErrors(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Medium)),
  heavy: ignoringErrors(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Heavy)),
  success: ignoringErrors(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Success)),
  warning: ignoringErrors(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Warning)),
  error: ignoringErrors(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Error)),
};
