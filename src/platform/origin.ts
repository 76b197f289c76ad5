/** The address that served the page; a phone has none. */
export const pageOrigin = '';
/** What the server that handed out the page says in place of build settings; nothing on a phone. */
export const pageSettings: Record<string, string | undefined> = {};
