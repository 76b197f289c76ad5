import { rupees } from '../foundation/texts/amounts';
import { dotted } from '../foundation/texts/text';
import { colors } from '../foundation/look/tokens';
import type { Party } from './partyRecords';

export type Balance = { amount: string; caption: string; tone: string };

/** What is open with a party, as lists say it. */
export function balanceOf({ partyType, creditBalance }: Party): Balance {
  const amount = rupees(Math.abs(creditBalance));
  if (creditBalance > 0)
    return partyType === 'customer'
      ? { amount, caption: 'To Collect', tone: colors.danger }
      : { amount, caption: 'To Pay', tone: colors.warning };
  return partyType === 'customer' && creditBalance < 0
    ? { amount, caption: 'Advance', tone: colors.success }
    : { amount, caption: 'Settled', tone: colors.textMuted };
}

/** How the party's own page calls it. */
export const LONG_CAPTIONS: Readonly<Record<string, string>> = {
  'To Collect': 'To Collect (Due)',
  'To Pay': 'To Pay (Payable)',
  Advance: 'Advance Held',
};

export const contactLine = ({ mobile, city }: Party): string => dotted(mobile, city) || 'No number';
