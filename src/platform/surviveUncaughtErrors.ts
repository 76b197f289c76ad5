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
 * Keeps the app open after an error that no code has caught, for example in a timer. By default, Android would leave
 * a white screen. The error is still reported, and so are rejected promises that no code handles.
 */
export function surviveUncaughtErrors(): void {
  const tell = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error) => tell(error, false));
  // In development, React Native itself reports rejected promises.
  if (__DEV__) return;
  HermesInternal?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_, error) => tell(error, false),
  });
}
