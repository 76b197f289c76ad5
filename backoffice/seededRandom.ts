/**
 * A pseudo-random number between 0 and 1. The same seed gives the same number, so every
 * start shows the same shop.
 */
export const seededRandom = (seed: number): number => {
  const value = Math.sin(seed * 12.9898) * 43758.5453;
  return value - Math.floor(value);
};
