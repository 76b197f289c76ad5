import { create } from 'zustand';

/** How many lines of open bills the last change of prices reached. Who has told the salesman sets it back to 0. */
export const useRepricing = create<{ lines: number }>(() => ({ lines: 0 }));
