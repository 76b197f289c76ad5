/** Bill lines that are not linked, and a scanned supplier that nobody knows. */
export const AMBER = '#B45309';
