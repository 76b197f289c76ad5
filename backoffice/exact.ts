/** Rounds a quantity in kilograms to the gram. */
export const exact = (qty: number): number => Math.round(qty * 1000) / 1000;
