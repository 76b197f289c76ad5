import { ROSE } from '../../foundation/kit/kitColors';
import { rupees } from '../../foundation/texts/amounts';
import { colors } from '../../foundation/look/tokens';

/** What is open with a party, as purchases say it. */
export function balanceText(balance: number): { text: string; tone: string } {
  if (Math.abs(balance) < 1) return { text: 'Settled', tone: colors.textFaint };
  return balance > 0
    ? { text: `To Pay ${rupees(balance)}`, tone: ROSE }
    : { text: `Advance ${rupees(-balance)}`, tone: colors.success };
}
