/** The address that served the page; a phone has none. */
export const pageOrigin = '';
