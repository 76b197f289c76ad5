/** A phone has its own. */
export const bringHindiLetters = (_faces: Record<string, number>): void => {};
