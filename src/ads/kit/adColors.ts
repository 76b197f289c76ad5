export const META = '#2a78d6';
export const GOOGLE = '#eb6834';
/** Marks what the AI does. */
export const AI_VIOLET = '#6D28D9';
