/** A phone knows where its letters are. */
export const findLetters = (_text: string, _font: string): void => {};
