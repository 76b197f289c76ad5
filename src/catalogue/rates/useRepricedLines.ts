import { create } from 'zustand';

/**
 * How many lines of open bills the last price change has affected. The counter shows this for a few seconds,
 * and then resets it to 0.
 */
export const useRepricedLines = create<{ lines: number }>(() => ({ lines: 0 }));
