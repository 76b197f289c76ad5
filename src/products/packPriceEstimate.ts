import { leadingNumber } from '../foundation/texts/numbers';

/** What the units master says of a unit. */
export type UnitKind = { name: string; is_weight: number };

/** Units of goods that are weighed or poured, where the units master names none. A litre is priced like a kilogram. */
const WEIGHT_UNITS = ['kg', 'gm', 'gms', 'gram', 'grams', 'g', 'litre', 'liter', 'l', 'ml'];

/** What a piece of goods sold by weight weighs, as long as its label does not say it. */
export const PIECE_KILOS = 0.025;

const plain = (text: string | null | undefined): string => (text ?? '').trim().toLowerCase();

/** Whether a product of this unit is sold by weight or volume, and not by the piece. */
export function isWeightUnitOf(unit: string | null | undefined, units: readonly UnitKind[] = []): boolean {
  const name = plain(unit);
  const known = units.find((one) => one.name.toLowerCase() === name);
  return known ? Number(known.is_weight) === 1 : WEIGHT_UNITS.includes(name);
}

/** Goods in litres, as most shops write it, are poured also where the units master has not come. */
export const isLitre = (unit: string | null | undefined): boolean => plain(unit) === 'ltr';

/** What a label such as "250 gm" or "6 pcs" says: its number and, from the word right behind it, of what. */
export function readLabel(label: string | null | undefined) {
  const text = plain(label);
  // "1 pc (20g)" is as good as "20g".
  const [, piece = text] = /^1 ?p[a-z]* ?\(([\d.]+ ?g[a-z]*)\)$/.exec(text) ?? [];
  const [, unit = ''] = /^[-+]?[\d.,]+\s*([a-z]*)/.exec(piece) ?? [];
  // A label may name a price: "Rs 10 pouch".
  const number = /^[-+.\d]/.test(piece) ? leadingNumber(piece) : 0;
  const isGrams = /^(g|gms?|gra?ms?|grs?)$/.test(unit);
  const isKilos = /^(k(gs?|ilos?|ilograms?)|l|lt|ltrs?|lit(re|er)s?)$/.test(unit);
  const inThousandths = isGrams || unit === 'ml' ? number / 1000 : undefined;
  return {
    number,
    isGrams,
    kilos: isKilos ? number : inThousandths,
    isPieces: /^(pcs?|pieces?)$/.test(unit),
  };
}

/**
 * What a pack without a fixed price costs, in whole rupees, at a rate for one unit of the product; 0 for a
 * label without a number. `unitGrams` tells what one box, jar or piece of goods holds, where that is known.
 */
export function packPriceEstimate(
  label: string | null | undefined,
  packing: number | null | undefined,
  rate: number,
  unit: string | null | undefined,
  unitGrams?: number | string | null,
  units: readonly UnitKind[] = [],
): number {
  const { number, kilos, isPieces } = readLabel(label);
  if (!number) return 0;
  const inOneUnit = leadingNumber(String(unitGrams ?? '')) / 1000;
  let quantity: number;
  if (isWeightUnitOf(unit, units) || isLitre(unit))
    quantity = kilos ?? (isPieces ? number * PIECE_KILOS : number);
  // Without the weight of one unit, a pack named by its weight is one unit.
  else if (kilos !== undefined) quantity = inOneUnit > 0 ? kilos / inOneUnit : 1;
  else quantity = Number.isInteger(number) && number > 0 ? number : 1;
  return Math.round(rate * quantity + (packing ?? 0));
}
