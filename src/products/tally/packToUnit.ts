import { isLitre, isWeightUnitOf, PIECE_KILOS, readLabel } from '../packPriceEstimate';

/** From here on a bare number in a label of weighed goods means grams. */
const GRAMS_FROM = 50;

/** Stock of goods in these units is kept in kilograms or litres. */
export const isWeighed = (unit: string): boolean => isWeightUnitOf(unit) || isLitre(unit);

/** How many units of the product one pack holds, by its label: 0.25 for "250g" of goods sold by the kilogram. */
export function packToUnit(label: string, unit = 'Kg', unitGrams = 0): number {
  const { number, kilos, isPieces } = readLabel(label);
  if (!number) return 1;
  if (isWeighed(unit)) {
    if (isPieces) return number * PIECE_KILOS;
    return kilos ?? (number >= GRAMS_FROM ? number / 1000 : number);
  }
  if (kilos !== undefined) return unitGrams > 0 ? (kilos * 1000) / unitGrams : 1;
  return Number.isInteger(number) && number > 0 ? number : 1;
}
