import { roundTo } from '../../foundation/texts/numbers';
import { isWeightUnit, nonBreakingQuantityText, stockUnit } from '../../foundation/texts/quantity';

/** Formats stock, which can be negative. Weighed goods are always kept in kilograms, whatever their unit says. */
export function stockLabel(qty: number, unit: string): string {
  const isWeight = isWeightUnit(unit);
  const exact = roundTo(qty, 6);
  const amount = nonBreakingQuantityText(
    { amount: Math.abs(exact), unit: isWeight ? 'kg' : stockUnit(unit) },
    isWeight,
  );
  return exact < 0 ? `-${amount}` : amount;
}

/** "Mawa 20 kg, Ghee 5 kg" */
export const goodsText = (items: { name: string; qty: number; unit: string }[]): string =>
  items.map(({ name, qty, unit }) => `${name} ${stockLabel(qty, unit)}`).join(', ');
