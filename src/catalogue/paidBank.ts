import type { CatalogBank } from '../foundation/records/catalogRecords';
import { notedList } from '../foundation/storage/notedList';
import { roundPaise } from '../foundation/texts/numbers';
import { DAY_MS, dayInIndia, isRecent } from '../foundation/texts/time';
import { clock } from '../platform/clock';

/** The bank that a payment most likely goes to. */
export const firstBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ show_qr, upi_id }) => show_qr && upi_id) ?? banks.find(({ upi_id }) => upi_id) ?? banks[0];

/** A bank's code for an amount that was held out to a customer, or sent in his chat. */
type Shown = { bank: number; amount: number; at: number; chat?: string };

const codes = notedList<Shown>('@kvr_codes_shown', (one) => typeof one?.bank === 'number');

export function noteShown({ id: bank }: Pick<CatalogBank, 'id'>, amount: number, chat?: string): void {
  const one = { bank, amount, at: clock.now(), chat };
  void codes.alter((list) => [one, ...list.filter(({ at }) => isRecent(at, DAY_MS))]);
}

/** The bank whose code a customer got last in a chat, undefined without one. */
export async function bankAskedIn(chat: string): Promise<number | undefined> {
  await codes.load();
  return codes.now().find((one) => one.chat === chat && isRecent(one.at, DAY_MS))?.bank;
}

/** As long as it takes to pay, and to enter that at the same door. */
const AT_THE_DOOR_MS = 10 * 60_000;

/**
 * The bank that a customer has paid this amount by UPI: whose code was held out for it today, maybe hours before it is
 * entered. Each code is one customer's: the next one may have paid with that on the counter. Just now it may have been one
 * without an amount, or for two orders together.
 */
export async function paidBank(banks: CatalogBank[], amount: number): Promise<CatalogBank | undefined> {
  await codes.load();
  const today = dayInIndia();
  const held =
    codes.now().find((one) => one.amount === amount && dayInIndia(one.at) === today) ??
    codes
      .now()
      .find((one) => !one.chat && (!one.amount || one.amount > amount) && isRecent(one.at, AT_THE_DOOR_MS));
  const left = roundPaise((held?.amount ?? 0) - amount);
  const withLeft = (one: Shown): Shown[] => {
    if (one.at !== held?.at) return [one];
    return left > 0 ? [{ ...one, amount: left }] : [];
  };
  if (held) void codes.alter((list) => list.flatMap(withLeft));
  return banks.find(({ id }) => id === held?.bank) ?? firstBank(banks);
}
