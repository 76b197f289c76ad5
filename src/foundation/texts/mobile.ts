import { textOf } from './text';

/** Mobile numbers come typed with blanks, dashes and country codes; these read them all alike. */
export const digitsOf = (text: string | null | undefined): string => textOf(text).replace(/\D/g, '');

/** The last ten digits, which tell two numbers apart whatever stands in front; empty when there are fewer. */
export function lastTen(text: string | null | undefined): string {
  const digits = digitsOf(text);
  return digits.length < 10 ? '' : digits.slice(-10);
}

/** Ten digits of which the first is 6, 7, 8 or 9. */
export const isIndianMobile = (text: string): boolean => /^[6-9]\d{9}$/.test(text);

/** With a country code: as typed when it begins with one, else India's before the last ten digits. */
export const internationalMobile = (text: string): string =>
  text.startsWith('+') ? text : `+91${digitsOf(text).slice(-10)}`;

/** Another country's code before the number, with its "+" lost on the way. */
const WITHOUT_PLUS = /^(?!91|0)\d{11,15}$/;

/** A number as it is dialled in India. One with a country's code wants its "+"; free numbers (1800 …) are as long. */
export const dialled = (text: string): string =>
  text.replace(/[^\d+]/g, '').replace(/^(?!0|18[06]0)\d{11,15}$/, '+$&');

/** A number as WhatsApp knows it: India's code before the last ten digits, or a number from abroad with its own. */
export function whatsAppNumber(text: string | null | undefined): string {
  const digits = digitsOf(text).replace(/^00/, '');
  if (/^\s*\+(?!91)/.test(text ?? '') || WITHOUT_PLUS.test(digits)) return digits;
  return digits.length < 10 ? '' : `91${digits.slice(-10)}`;
}

/** The ten digits behind India's code. Those of a number from abroad would reach a stranger: it has none. */
export const indianMobile = (withCode: string): string => /^91(\d{10})$/.exec(withCode)?.[1] ?? '';
