/** How many orders stand side by side. */
export const boardColumns = (width: number): number => (width >= 1100 ? 3 : width >= 600 ? 2 : 1);
