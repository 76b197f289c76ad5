import { textOf } from './text';

/** The digits of a phone number, which may be typed with spaces, dashes and a country code. */
export const digitsOf = (text: string | null | undefined): string => textOf(text).replace(/\D/g, '');

/** The last ten digits, which are the same with and without a country code. Empty if there are fewer. */
export function lastTenDigits(text: string | null | undefined): string {
  const digits = digitsOf(text);
  return digits.length < 10 ? '' : digits.slice(-10);
}

/** Ten digits of which the first is 6, 7, 8 or 9. */
export const isIndianMobile = (text: string): boolean => /^[6-9]\d{9}$/.test(text);

/** A mobile with its country code. Without a "+" it is taken for an Indian one. */
export const internationalMobile = (text: string): string =>
  text.startsWith('+') ? text : `+91${digitsOf(text).slice(-10)}`;

/** A foreign number with its country code, but without the "+". */
const FOREIGN_WITHOUT_PLUS = /^(?!91|0)\d{11,15}$/;

/**
 * A number as it is dialled in India. If it begins with a country code, its "+" is added. Toll-free numbers
 * (1800 …) are as long, but have no country code.
 */
export const dialableNumber = (text: string): string =>
  text.replace(/[^\d+]/g, '').replace(/^(?!0|18[06]0)\d{11,15}$/, '+$&');

/**
 * A number as WhatsApp expects it: digits with a country code, which is India's unless the number has a
 * foreign one. Empty if it is too short.
 */
export function whatsAppNumber(text: string | null | undefined): string {
  const digits = digitsOf(text).replace(/^00/, '');
  if (/^\s*\+(?!91)/.test(text ?? '') || FOREIGN_WITHOUT_PLUS.test(digits)) return digits;
  return digits.length < 10 ? '' : `91${digits.slice(-10)}`;
}

/**
 * The ten digits of an Indian number that is given with its country code. Empty for a foreign number, whose
 * last ten digits would be somebody else's in India.
 */
export const withoutIndiaCode = (withCode: string): string => /^91(\d{10})$/.exec(withCode)?.[1] ?? '';
