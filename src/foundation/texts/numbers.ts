/** Reads what the back office may send for a number; anything that is none gives the fallback. */
export function num(value: unknown, fallback = 0): number {
  if (typeof value !== 'number' && (typeof value !== 'string' || value === '')) return fallback;
  const read = Number(value);
  return Number.isFinite(read) ? read : fallback;
}

/** Several fields of a row as numbers, under their names. */
export const numsOf = <Name extends string>(
  row: Record<string, unknown>,
  ...names: Name[]
): Record<Name, number> =>
  Object.fromEntries(names.map((name) => [name, num(row[name])])) as Record<Name, number>;

/** Commas or blanks between groups of digits, as in 1,20,000: read on, or a rate of 1 200 would count as 1. In 0,250 there are none. */
const GROUPING = /(?<=[1-9][\d,\s]*)[,\s](?=(\d\d[,\s])*\d{3}(?!\d))/g;

/** What stands before a price that was copied from a message. */
const RUPEES = /^\s*(₹|rs\b\.?|inr\b)\s*/i;

/**
 * The number that a label or an answer from outside starts with, such as "250 gm" or "1,200.50/-", or the fallback.
 * Whatever somebody types into a number's own field is read whole instead.
 */
export function leadingNumber(text: string, fallback = 0): number {
  // Some keyboards have a comma in place of the point.
  const read = parseFloat(text.replace(RUPEES, '').replace(GROUPING, '').replace(',', '.'));
  return Number.isFinite(read) ? read : fallback;
}

/** To so many decimals, halves upward. */
export function roundTo(value: number, decimals: number): number {
  const parts = 10 ** decimals;
  return Math.round(value * parts) / parts;
}

/** To the paisa, halves upward; the added gap lifts 1.005, stored a little below, over the half. */
export const roundPaise = (amount: number): number => Math.round((amount + Number.EPSILON) * 100) / 100;

/** To whole rupees, halves upward. A half that the machine stores a little too low still counts as one. */
export const roundRupees = (amount: number): number => Math.round(amount + 1e-6);

/**
 * Indian digit grouping (1,00,00,000) with at most so many decimals and no trailing zeros. Written by
 * hand: phones differ in the locale data they carry.
 */
export function groupIndian(amount: number, most = 2): string {
  const [whole = '0', fraction = ''] = Math.abs(amount).toFixed(most).split('.');
  const last = whole.slice(-3);
  const rest = whole.slice(0, -3).replace(/\B(?=(\d{2})+$)/g, ',');
  const decimals = fraction.replace(/0+$/, '');
  const text = (rest ? `${rest},${last}` : last) + (decimals ? `.${decimals}` : '');
  return amount < 0 && text !== '0' ? `-${text}` : text;
}
