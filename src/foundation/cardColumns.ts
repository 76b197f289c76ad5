/** How many cards stand side by side in so wide a list. */
export const cardColumns = (width: number): number => (width >= 1100 ? 3 : width >= 600 ? 2 : 1);
