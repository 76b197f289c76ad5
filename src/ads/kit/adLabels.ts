import { wholeRupees } from '../../foundation/texts/amounts';
import { formatIndianNumber } from '../../foundation/texts/numbers';

const NONE = '—';

type Figure = number | null | undefined;
const isFigure = (value: Figure): value is number => Number.isFinite(value ?? NaN);

/** An amount in whole rupees, for example "₹1,00,000"; a dash if there is none. */
export const rupeesOrDash = (amount: Figure): string => (isFigure(amount) ? wholeRupees(amount) : NONE);

/** A count, for example "10,00,000"; a dash if there is none. */
export const count = (value: Figure): string =>
  isFigure(value) ? formatIndianNumber(Math.round(value)) : NONE;
