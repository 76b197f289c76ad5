/** Origin of the web page; empty on a phone. */
export const pageOrigin = '';
/**
 * Settings that the server has written into the web page, which count instead of those of the build. None on a
 * phone.
 */
export const pageSettings: Record<string, string | undefined> = {};
