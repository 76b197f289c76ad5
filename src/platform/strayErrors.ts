/** The phone's engine brings it. */
declare const HermesInternal:
  | {
      enablePromiseRejectionTracker?: (options: {
        allRejections: boolean;
        onUnhandled: (id: number, error: unknown) => void;
      }) => void;
    }
  | undefined;

/**
 * From here on an error that nobody has caught, such as a timer's, is told and harms nothing else: Android would take
 * the whole screen down for it and leave it white. What a promise fails with is told too, where it would pass unseen.
 */
export function outliveStrayErrors(): void {
  const tell = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error) => tell(error, false));
  // While the app is developed React Native does that itself.
  if (__DEV__) return;
  HermesInternal?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_, error) => tell(error, false),
  });
}
