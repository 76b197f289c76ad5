import { rupees } from '../foundation/texts/amounts';
import { joinWithDots } from '../foundation/texts/text';
import { colors } from '../foundation/look/tokens';
import type { Party } from './partyRecords';

export type BalanceText = { amount: string; caption: string; tone: string };

/** A party's balance as lists show it. */
export function partyBalanceText({ partyType, creditBalance }: Party): BalanceText {
  const amount = rupees(Math.abs(creditBalance));
  if (!creditBalance) return { amount, caption: 'Settled', tone: colors.textMuted };
  const isCustomer = partyType === 'customer';
  // A supplier who was paid too much owes the shop goods or money.
  if (creditBalance < 0)
    return { amount, caption: isCustomer ? 'Advance' : 'Advance Paid', tone: colors.success };
  return isCustomer
    ? { amount, caption: 'To Collect', tone: colors.danger }
    : { amount, caption: 'To Pay', tone: colors.warning };
}

/** Longer captions for the party's own page. */
export const LONG_BALANCE_CAPTIONS: Readonly<Record<string, string>> = {
  'To Collect': 'To Collect (Due)',
  'To Pay': 'To Pay (Payable)',
  Advance: 'Advance Held',
};

export const contactLine = ({ mobile, city }: Party): string => joinWithDots(mobile, city) || 'No number';
