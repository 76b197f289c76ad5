import { roundTo } from '../../foundation/texts/numbers';
import type { TaxMode } from '../purchaseRecords';

const GRAMS = ['gram', 'grams', 'g', 'gm', 'gms'];

export const isGramUnit = (unit: string): boolean => GRAMS.includes(unit.trim().toLowerCase());

/** The factor that converts a quantity to the unit of its rate, because goods in grams are priced per kilogram. */
export const unitFactor = (unit: string): number => (isGramUnit(unit) ? 0.001 : 1);

export type TotalsInputLine = {
  qty: number;
  /** Per unit, or per kilogram when the unit is grams. */
  price: number;
  unit: string;
  gst: number;
  discountAmount: number;
};

/** Money in rupees, GST in percent. */
export type TotalsOptions = {
  /** `with` when rates and freight include GST. */
  taxMode: TaxMode;
  freight?: number;
  freightGst?: number;
  discount?: number;
  tds?: number;
  /** The total is in whole rupees unless this is false. */
  roundOff?: boolean;
};

export type TotalsLine = {
  taxable: number;
  tax: number;
  total: number;
};

export type PurchaseTotals = ReturnType<typeof calcPurchaseTotals>;

const round2 = (amount: number): number => roundTo(amount, 2);

/** Splits an amount into its taxable value and its GST. */
function taxed(amount: number, gst: number, taxMode: TaxMode): { taxable: number; tax: number } {
  if (taxMode === 'without') return { taxable: amount, tax: (amount * gst) / 100 };
  const taxable = amount / (1 + gst / 100);
  return { taxable, tax: amount - taxable };
}

/**
 * Calculates the totals of a bill as the back office does, because the paid amount has to match its total
 * to the paisa. Sums are therefore rounded only at the end. Quantities are never rounded: ten grams of
 * saffron cost thousands.
 */
export function calcPurchaseTotals(
  lines: readonly TotalsInputLine[],
  { taxMode, freight = 0, freightGst = 0, discount = 0, tds = 0, roundOff = true }: TotalsOptions,
) {
  let taxableSum = 0;
  let taxSum = 0;
  const counted = lines.map(({ qty, price, unit, gst, discountAmount }): TotalsLine => {
    const gross = qty * unitFactor(unit) * price;
    const { taxable, tax } = taxed(Math.max(0, gross - round2(discountAmount)), gst, taxMode);
    taxableSum += taxable;
    taxSum += tax;
    return { taxable: round2(taxable), tax: round2(tax), total: round2(taxable + tax) };
  });
  const carriage = taxed(round2(freight), Math.max(0, freightGst), taxMode);
  const [freightBase, freightTax] = [round2(carriage.taxable), round2(carriage.tax)];
  const off = { discount: round2(discount), tds: round2(tds) };
  const tax = taxSum + freightTax;
  // Keep the order of these operations. When the total ends on half a rupee, another order may round it the
  // other way.
  const exact = taxableSum + tax + freightBase - off.discount - off.tds;
  const total = roundOff ? Math.round(exact) : round2(exact);
  return {
    lines: counted,
    /** Value of the lines before GST. */
    subtotal: round2(taxableSum),
    /** GST of lines and freight. */
    tax: round2(tax),
    freight: freightBase,
    freightTax,
    ...off,
    total,
    /** The amount that rounding has added; negative when it was taken away. */
    roundOff: round2(total - exact),
  };
}
