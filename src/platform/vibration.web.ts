/** Browsers on phones have a motor, once the page was touched; tests have none. */
const move = (pattern: number[]): void => {
  const { navigator } = globalThis;
  if (navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
};

export const vibrateOnce = ([, ...motion]: readonly number[]): void => move(motion);

export function vibrate(pattern: readonly number[]): () => void {
  vibrateOnce(pattern);
  const rounds = setInterval(
    () => vibrateOnce(pattern),
    pattern.reduce((sum, part) => sum + part, 0),
  );
  return () => {
    clearInterval(rounds);
    move([]);
  };
}
