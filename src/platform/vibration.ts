import { Vibration } from 'react-native';

/** Vibrates the pattern once: pauses and vibrations in turn, in milliseconds. */
export function vibrateOnce(pattern: readonly number[]): void {
  try {
    Vibration.vibrate([...pattern]);
  } catch {
    // The phone has no vibration motor.
  }
}

/**
 * Repeats the pattern until the returned function is called. Each round is started from here, because the
 * feedback of any tap ends the vibration, and a pattern that the phone repeats by itself would go on after the
 * app's JavaScript has restarted.
 */
export function startVibrating(pattern: readonly number[]): () => void {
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
      // The phone has no vibration motor.
    }
  };
}
