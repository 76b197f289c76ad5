/** Unnecessary on phones. */
export const preloadFallbackFont = (_text: string, _font: string): void => {};
