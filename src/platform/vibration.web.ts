/** Only browsers on phones can vibrate, and only after the first touch of the page. */
const vibrateBrowser = (pattern: number[]): void => {
  const { navigator } = globalThis;
  if (navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
};

export const vibrateOnce = ([, ...motion]: readonly number[]): void => vibrateBrowser(motion);

export function startVibrating(pattern: readonly number[]): () => void {
  vibrateOnce(pattern);
  const rounds = setInterval(
    () => vibrateOnce(pattern),
    pattern.reduce((sum, part) => sum + part, 0),
  );
  return () => {
    clearInterval(rounds);
    vibrateBrowser([]);
  };
}
