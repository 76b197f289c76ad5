/** Between 0 and 1, always the same for the same number: every start shows the same shop. */
export const noise = (seed: number): number => {
  const value = Math.sin(seed * 12.9898) * 43758.5453;
  return value - Math.floor(value);
};
