/** Reads a number that the back office may send as text. Anything else gives the fallback. */
export function num(value: unknown, fallback = 0): number {
  if (typeof value !== 'number' && (typeof value !== 'string' || value === '')) return fallback;
  const parsed = Number(value);
  return Number.isFinite(parsed) ? parsed : fallback;
}

/** Reads several fields of a row as numbers. */
export const pickNumbers = <Name extends string>(
  row: Record<string, unknown>,
  ...names: Name[]
): Record<Name, number> =>
  Object.fromEntries(names.map((name) => [name, num(row[name])])) as Record<Name, number>;

/** The separators in 1,20,000 or 1 200. The comma in 0,250 is none, but a decimal point. */
const GROUP_SEPARATOR = /(?<=[1-9][\d,\s]*)[,\s](?=(\d\d[,\s])*\d{3}(?!\d))/g;

/** The currency sign of a price that was copied from a message. */
const CURRENCY_SIGN = /^\s*(₹|rs\b\.?|inr\b)\s*/i;

/**
 * The number at the beginning of a label or of a reply, such as "250 gm" or "1,200.50/-", or the fallback.
 * For what users type into a number field use the `read` functions.
 */
export function leadingNumber(text: string, fallback = 0): number {
  // Some keyboards have a comma instead of a decimal point.
  const parsed = parseFloat(text.replace(CURRENCY_SIGN, '').replace(GROUP_SEPARATOR, '').replace(',', '.'));
  return Number.isFinite(parsed) ? parsed : fallback;
}

/** Rounds to so many decimals, halves upward. */
export function roundTo(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor) / factor;
}

/** Rounds to paise, halves upward. The epsilon is for halves such as 1.005, which are stored as slightly less. */
export const roundPaise = (amount: number): number => Math.round((amount + Number.EPSILON) * 100) / 100;

/** Rounds to whole rupees, halves upward, also halves that are stored as slightly less. */
export const roundRupees = (amount: number): number => Math.round(amount + 1e-6);

/**
 * Formats a number with Indian digit grouping (1,00,00,000), at most `maxDecimals` decimals and no trailing zeros.
 * Does not use Intl, because phones differ in their locale data.
 */
export function formatIndianNumber(amount: number, maxDecimals = 2): string {
  const [whole = '0', fraction = ''] = Math.abs(amount).toFixed(maxDecimals).split('.');
  const lastThree = whole.slice(-3);
  const rest = whole.slice(0, -3).replace(/\B(?=(\d{2})+$)/g, ',');
  const decimals = fraction.replace(/0+$/, '');
  const text = (rest ? `${rest},${lastThree}` : lastThree) + (decimals ? `.${decimals}` : '');
  return amount < 0 && text !== '0' ? `-${text}` : text;
}
