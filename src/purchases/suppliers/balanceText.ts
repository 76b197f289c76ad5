import { ROSE } from '../../foundation/kit/kitColors';
import { rupees } from '../../foundation/texts/amounts';
import type { PurchaseParty } from '../purchaseRecords';
import { colors } from '../../foundation/look/tokens';

/** What is open with a party. Customers stand in the same list, and what one of them owes is no advance of the shop's. */
export function balanceText({ balance, isSupplier }: Pick<PurchaseParty, 'balance' | 'isSupplier'>): {
  text: string;
  tone: string;
} {
  if (Math.abs(balance) < 1) return { text: 'Settled', tone: colors.textFaint };
  const amount = rupees(Math.abs(balance));
  if (balance > 0)
    return isSupplier
      ? { text: `To Pay ${amount}`, tone: ROSE }
      : { text: `Advance ${amount}`, tone: colors.success };
  return isSupplier
    ? { text: `Advance ${amount}`, tone: colors.success }
    : { text: `To Collect ${amount}`, tone: ROSE };
}
