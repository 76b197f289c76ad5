import { Vibration } from 'react-native';

/** Vibrates the pattern once, which alternates rest and motion in milliseconds. */
export function vibrateOnce(pattern: readonly number[]): void {
  try {
    Vibration.vibrate([...pattern]);
  } catch {
    // A phone without a motor.
  }
}

/**
 * Vibrates over and over until the answered end. Each round is started anew: the feedback of any tap ends
 * what vibrates, and a pattern that the phone repeats by itself would outlive a restart of the app's script.
 */
export function vibrate(pattern: readonly number[]): () => void {
  vibrateOnce(pattern);
  const rounds = setInterval(
    () => vibrateOnce(pattern),
    pattern.reduce((sum, part) => sum + part, 0),
  );
  return () => {
    clearInterval(rounds);
    try {
      Vibration.cancel();
    } catch {
      // Nothing vibrates there.
    }
  };
}
