import { Vibration } from 'react-native';

/**
 * Vibrates over and over until the answered end. The pattern alternates rest and motion, in
 * milliseconds. Each round is started anew: the feedback of any tap ends what vibrates, and a pattern
 * that the phone repeats by itself would outlive a restart of the app's script.
 */
export function vibrate(pattern: readonly number[]): () => void {
  const round = (): void => {
    try {
      Vibration.vibrate([...pattern]);
    } catch {
      // A phone without a motor.
    }
  };
  round();
  const rounds = setInterval(
    round,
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
