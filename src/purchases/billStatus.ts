import { ROSE } from '../foundation/kit/kitColors';
import { rupees } from '../foundation/texts/amounts';
import { dayLabel, readServerTime } from '../foundation/texts/time';
import { colors } from '../foundation/look/tokens';
import type { PurchaseBill } from './purchaseRecords';

/** Less than this is a matter of rounding. */
const HALF_RUPEE = 0.5;

export const isDue = ({ balance }: PurchaseBill): boolean => balance > HALF_RUPEE;

/** What has become of a bill. */
export function billStatus(bill: PurchaseBill): { text: string; tone: string } {
  const { total, paid, returned, balance } = bill;
  if (isDue(bill)) return { text: `Due ${rupees(balance)}${paid > 0 ? ' · part paid' : ''}`, tone: ROSE };
  return returned > 0 && returned >= total - HALF_RUPEE
    ? { text: 'Returned', tone: colors.textFaint }
    : { text: 'Paid', tone: colors.success };
}

/** The address of its picture; empty for none, and for one that lies in the bill itself. */
export const photoOf = ({ photoUrl }: PurchaseBill): string => (photoUrl.startsWith('data:') ? '' : photoUrl);

/** "17 Dec". */
export function dayOf({ date }: PurchaseBill): string {
  const day = readServerTime(date);
  return day ? dayLabel(day) : date;
}
