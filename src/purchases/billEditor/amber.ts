/** Bill lines that are not linked, and a scanned supplier that nobody knows. */
export const DARK_AMBER = '#B45309';
