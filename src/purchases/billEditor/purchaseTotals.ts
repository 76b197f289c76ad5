import { roundTo } from '../../foundation/texts/numbers';
import type { TaxMode } from '../purchaseRecords';

const GRAMS = ['gram', 'grams', 'g', 'gm', 'gms'];

export const isGramUnit = (unit: string): boolean => GRAMS.includes(unit.trim().toLowerCase());

/** How much of the unit that a rate is for lies in one unit: grams are priced by the kilogram. */
export const unitFactor = (unit: string): number => (isGramUnit(unit) ? 0.001 : 1);

export type TotalsInputLine = {
  qty: number;
  /** For one unit; for a kilogram where the unit is grams. */
  price: number;
  unit: string;
  gst: number;
  discountAmount: number;
};

/** Money in rupees, GST in percent. */
export type TotalsOptions = {
  /** Whether rates and freight include GST. */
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

/** An amount split into what is taxed and its GST. */
function taxed(amount: number, gst: number, taxMode: TaxMode): { taxable: number; tax: number } {
  if (taxMode === 'without') return { taxable: amount, tax: (amount * gst) / 100 };
  const taxable = amount / (1 + gst / 100);
  return { taxable, tax: amount - taxable };
}

/**
 * What a bill comes to. The back office works it out alike, and what is paid must equal it to the paisa:
 * so sums are rounded only at the end. Quantities never are: ten grams of saffron cost thousands.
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
  // In this order: on a bill that ends on half a rupee another one may round to the other side.
  const exact = taxableSum + tax + freightBase - off.discount - off.tds;
  const total = roundOff ? Math.round(exact) : round2(exact);
  return {
    lines: counted,
    /** What the lines are worth before GST. */
    subtotal: round2(taxableSum),
    /** GST of lines and freight. */
    tax: round2(tax),
    freight: freightBase,
    freightTax,
    ...off,
    total,
    /** What rounding has added; below 0 it took away. */
    roundOff: round2(total - exact),
  };
}
