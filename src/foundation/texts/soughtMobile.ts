import { typedMobile } from './mobile';

/** What somebody looks for, where that is a number: typed with blanks, or pasted with its code. Empty for other texts. */
export const soughtMobile = (text: string): string => (/^[\d\s+-]+$/.test(text) ? typedMobile(text) : '');
