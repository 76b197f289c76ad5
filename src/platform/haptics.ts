import * as Haptics from 'expo-haptics';

/** Some phones have no motor or refuse the call: feedback is never worth a failure. */
const quietly = (feedback: () => Promise<void>) => () => {
  try {
    feedback().catch(() => {});
  } catch {
    // The native side is missing altogether.
  }
};

export const haptics = {
  selection: quietly(() => Haptics.selectionAsync()),
  light: quietly(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)),
  medium: quietly(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Medium)),
  heavy: quietly(() => Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Heavy)),
  success: quietly(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Success)),
  warning: quietly(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Warning)),
  error: quietly(() => Haptics.notificationAsync(Haptics.NotificationFeedbackType.Error)),
};
