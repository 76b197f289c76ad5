/** Browsers on phones have a motor and repeat nothing by themselves; tests have none. */
export function vibrate(pattern: readonly number[]): () => void {
  const [rest = 0, ...motion] = pattern;
  const round = (): void => void globalThis.navigator?.vibrate?.(motion);
  round();
  const rounds = setInterval(
    round,
    motion.reduce((sum, part) => sum + part, rest),
  );
  return () => {
    clearInterval(rounds);
    globalThis.navigator?.vibrate?.(0);
  };
}
