import { ROSE } from '../../foundation/kit/kitColors';
import { rupees } from '../../foundation/texts/amounts';
import type { PurchaseParty } from '../purchaseRecords';
import { colors } from '../../foundation/look/tokens';

/**
 * Text and colour of the balance with a party. For a customer the signs mean the opposite: a negative balance is
 * money that he owes.
 */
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
