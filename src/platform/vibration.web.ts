/** Browsers on phones have a motor, once the page was touched; tests have none. */
const move = (pattern: number[]): void => {
  const { navigator } = globalThis;
  if (navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
};

export function vibrate(pattern: readonly number[]): () => void {
  const [rest = 0, ...motion] = pattern;
  const round = (): void => move(motion);
  round();
  const rounds = setInterval(
    round,
    motion.reduce((sum, part) => sum + part, rest),
  );
  return () => {
    clearInterval(rounds);
    move([]);
  };
}
