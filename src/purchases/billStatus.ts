import { ROSE } from '../foundation/kit/kitColors';
import { rupees } from '../foundation/texts/amounts';
import { dayLabel, readServerTime } from '../foundation/texts/time';
import { colors } from '../foundation/look/tokens';
import type { PurchaseBill } from './purchaseRecords';

/** A balance up to this amount is a rounding difference. */
const HALF_RUPEE = 0.5;

export const isPurchaseBillDue = ({ balance }: PurchaseBill): boolean => balance > HALF_RUPEE;

/** The payment status of a bill and its colour. */
export function billStatus(bill: PurchaseBill): { text: string; tone: string } {
  const { total, paid, returned, balance } = bill;
  if (isPurchaseBillDue(bill))
    return { text: `Due ${rupees(balance)}${paid > 0 ? ' · part paid' : ''}`, tone: ROSE };
  return returned > 0 && returned >= total - HALF_RUPEE
    ? { text: 'Returned', tone: colors.textFaint }
    : { text: 'Paid', tone: colors.success };
}

/** URL of the bill's photo. Empty for none, and for a photo that is stored in the bill itself as a data URL. */
export const purchaseBillPhotoUrl = ({ photoUrl }: PurchaseBill): string =>
  photoUrl.startsWith('data:') ? '' : photoUrl;

/** The bill's date, such as "17 Dec". */
export function purchaseBillDay({ date }: PurchaseBill): string {
  const day = readServerTime(date);
  return day ? dayLabel(day) : date;
}
