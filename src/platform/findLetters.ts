/** Unnecessary on phones. */
export const findLetters = (_text: string, _font: string): void => {};
