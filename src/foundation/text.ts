/** Reads what the back office may send for a text; nothing, null, 0 and false give the fallback. */
export const textOf = (value: unknown, fallback = ''): string => (value ? String(value) : fallback);
