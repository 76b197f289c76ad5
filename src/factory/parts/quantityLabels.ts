import { num, roundTo } from '../../foundation/texts/numbers';

/** A quantity in its unit; `small` writes less than a kilogram in grams, and less than a gram in milligrams. */
export function fmtQty(quantity: number, unit = 'Kg', small = true): string {
  const known = unit.toLowerCase();
  if (small && (known === 'kg' || known === 'kgs') && quantity > 0) {
    if (quantity < 0.001) return `${Math.round(quantity * 1e6)} mg`;
    if (quantity < 1) return `${Math.round(quantity * 1e4) / 10} g`;
  }
  return `${roundTo(quantity, 3)} ${known === 'kg' ? 'kg' : unit}`;
}

/** A quantity in one piece, also at the end of a line. */
export const wholeQty = (...quantity: Parameters<typeof fmtQty>): string =>
  fmtQty(...quantity).replace(' ', '\u00a0');

/** Kilograms to two decimals, or whole grams below one. */
export function kgLabel(value: unknown): string {
  const kilograms = num(value);
  return kilograms >= 1 ? `${roundTo(kilograms, 2)} kg` : `${Math.round(kilograms * 1000)} g`;
}

/** An ingredient's quantity: saffron and cardamom are weighed finer than to the gram. */
export const ingredientLabel = (kilograms: number): string =>
  kilograms > 0 && kilograms < 1 ? fmtQty(kilograms) : kgLabel(kilograms);

/** A quantity to the gram, for what was weighed. */
export const weighedLabel = (kilograms: number): string =>
  kilograms >= 1 ? `${roundTo(kilograms, 3)} kg` : kgLabel(kilograms);

/** In how many runs a batch is cooked; 0 for a single one and for parts of one. */
export function runCount(scaleFactor: unknown): number {
  const factor = num(scaleFactor);
  const runs = Math.round(factor);
  return runs >= 2 && Math.abs(factor - runs) < 0.001 ? runs : 0;
}

/** A batch's output, with what each run gives: "15 kg · 3 batch (5 kg har batch)". */
export function batchQtyLabel(output: unknown, scaleFactor: unknown): string {
  const runs = runCount(scaleFactor);
  const each = runs && ` · ${runs} batch (${kgLabel(num(output) / runs)} har batch)`;
  return `${kgLabel(output)}${each || ''}`;
}
