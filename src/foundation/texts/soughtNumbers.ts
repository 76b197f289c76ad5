import { plainTyped } from './typed';

/** Fewer may be the middle of a number, its beginning after the 0, or a name such as "24-7". */
const LEAST_LOCAL = 5;

/**
 * The digits that somebody looks for in mobiles, however the number is written: with blanks, brackets or Hindi
 * digits, with India's code or a 0 in front. Whoever's digits hold one of these texts is meant; a text that is no
 * number gives none.
 */
export function soughtNumbers(text: string): string[] {
  const plain = plainTyped(text);
  if (!/^[\d\s()+.-]*\d[\d\s()+.-]*$/.test(plain)) return [];
  const digits = plain.replace(/\D/g, '');
  const hasCode = /^\(?(\+|00)/.test(plain) || digits.length > 10;
  const local = hasCode ? digits.replace(/^0*(91)?0*/, '') : digits.replace(/^0+/, '');
  if (hasCode) return [local || digits];
  return local === digits || local.length < LEAST_LOCAL ? [digits] : [digits, local];
}

/** Whether a mobile holds what is looked for. */
export const hasNumber = (mobile: string | null | undefined, sought: readonly string[]): boolean =>
  sought.some((digits) => (mobile ?? '').replace(/\D/g, '').includes(digits));

/** What to ask the back office for: it looks for the very digits of a number, and knows no other way to write it. */
export function askedFor(text: string): string {
  const digits = soughtNumbers(text).at(-1) ?? '';
  return digits.length < LEAST_LOCAL ? text.trim() : digits;
}
