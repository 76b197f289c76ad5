/** Phones have Hindi letters of their own. */
export const bringHindiLetters = (_faces: Record<string, number>): void => {};
