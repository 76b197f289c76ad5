/** Provided by Hermes, the phone's JavaScript engine. */
declare const HermesInternal:
  | {
      enablePromiseRejectionTracker?: (options: {
        allRejections: boolean;
        onUnhandled: (id: number, error: unknown) => void;
      }) => void;
    }
  | undefined;

/**
 * Only reports errors that no code has caught, for example in a timer. Otherwise Android would close the whole
 * screen and leave it white. Also reports rejected promises that no code handles.
 */
export function surviveUncaughtErrors(): void {
  const tell = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error) => tell(error, false));
  // In development React Native does that itself.
  if (__DEV__) return;
  HermesInternal?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_, error) => tell(error, false),
  });
}
