/** Phones have Hindi letters of their own. */
export const addHindiFont = (_faces: Record<string, number>): void => {};
