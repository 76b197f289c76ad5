import { normalizeTypedText } from './typedInput';

/**
 * From this many digits on, a text is certainly a mobile number, so that its leading 0 can be left out. Fewer may also
 * be the middle of a number, or part of a name such as "24-7".
 */
const MIN_DIGITS = 5;

/**
 * Returns the digits to look for in mobile numbers. The user may type a number with spaces, brackets, Hindi digits,
 * India's country code or a 0 in front. A mobile matches if it contains any of the returned texts. Empty if the
 * user did not type a number.
 */
export function mobileSearchDigits(text: string): string[] {
  const plain = normalizeTypedText(text);
  if (!/^[\d\s()+.-]*\d[\d\s()+.-]*$/.test(plain)) return [];
  const digits = plain.replace(/\D/g, '');
  const hasCountryCode = /^\(?(\+|00)/.test(plain) || digits.length > 10;
  const withoutCode = hasCountryCode ? digits.replace(/^0*(91)?0*/, '') : digits.replace(/^0+/, '');
  if (hasCountryCode) return [withoutCode || digits];
  return withoutCode === digits || withoutCode.length < MIN_DIGITS ? [digits] : [digits, withoutCode];
}

/** Whether a mobile contains any of these digit sequences. */
export const mobileIncludesAny = (mobile: string | null | undefined, sought: readonly string[]): boolean =>
  sought.some((digits) => (mobile ?? '').replace(/\D/g, '').includes(digits));

/** The search text for the back office, which finds a mobile only by its plain digits. */
export function backOfficeSearchText(text: string): string {
  const digits = mobileSearchDigits(text).at(-1) ?? '';
  return digits.length < MIN_DIGITS ? text.trim() : digits;
}
