import { create } from 'zustand';

/**
 * How many lines of open bills the last price change has affected. Whoever shows this to the salesman resets
 * it to 0.
 */
export const useRepricedLines = create<{ lines: number }>(() => ({ lines: 0 }));
