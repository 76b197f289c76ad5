import { roundTo } from '../../foundation/texts/numbers';
import { wholeQty } from '../parts/quantityLabels';

const IN_KILOGRAMS = /^(kgs?|g|gm|grams?)$/i;

/** Stock, which may be below 0. What is weighed is kept in kilograms, whatever its unit says. */
export function stockLabel(qty: number, unit: string): string {
  const isWeight = IN_KILOGRAMS.test(unit.trim());
  const exact = roundTo(qty, 6);
  const amount = wholeQty(Math.abs(exact), isWeight ? 'kg' : unit, isWeight);
  return exact < 0 ? `-${amount}` : amount;
}

/** "Mawa 20 kg, Ghee 5 kg" */
export const goodsText = (items: { name: string; qty: number; unit: string }[]): string =>
  items.map(({ name, qty, unit }) => `${name} ${stockLabel(qty, unit)}`).join(', ');
