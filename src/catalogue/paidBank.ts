import type { CatalogBank } from '../foundation/records/catalogRecords';
import { notedList } from '../foundation/storage/notedList';
import { lastTen } from '../foundation/texts/mobile';
import { roundPaise } from '../foundation/texts/numbers';
import { DAY_MS, dayInIndia, isRecent } from '../foundation/texts/time';
import { clock } from '../platform/clock';

/** The bank that a payment most likely goes to. */
export const firstBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ show_qr, upi_id }) => show_qr && upi_id) ?? banks.find(({ upi_id }) => upi_id) ?? banks[0];

/** A bank's code for an amount that was held out to a customer; with his number once it is known whose it is. */
type Shown = { bank: number; amount: number; at: number; mobile?: string };

const codes = notedList<Shown>('@kvr_codes_shown', (one) => typeof one?.bank === 'number');

/** A visitor of the website has no number: his chat's name stands for him. */
const personOf = (chat = ''): string => lastTen(chat) || chat;

/** It was held out at the door or the counter, or sent to a chat. */
export function noteShown({ id: bank }: Pick<CatalogBank, 'id'>, amount: number, chat?: string): void {
  const one = { bank, amount, at: clock.now(), mobile: personOf(chat) };
  void codes.alter((list) => [one, ...list.filter(({ at }) => isRecent(at, DAY_MS))]);
}

/** The bank whose code was last sent to a chat, undefined without one. */
export async function bankAskedOf(chat: string): Promise<number | undefined> {
  await codes.load();
  const theirs = personOf(chat);
  return codes.now().find((one) => theirs && one.mobile === theirs && isRecent(one.at, DAY_MS))?.bank;
}

/** As long as it takes to pay, and to enter that at the same door. */
const AT_THE_DOOR_MS = 10 * 60_000;

/**
 * The bank that a customer has paid this amount by UPI: whose code was held out for it today, maybe hours before it is
 * entered. Each code is one customer's: the next one may have paid with that on the counter. Just now it may have been one
 * without an amount, or for two orders together. A code of his own counts for a day, whatever came on top of its amount.
 */
export async function paidBank(
  banks: CatalogBank[],
  amount: number,
  payer?: string,
): Promise<CatalogBank | undefined> {
  await codes.load();
  const today = dayInIndia();
  const mobile = lastTen(payer);
  const isHis = (one: Shown): boolean => !!one.mobile && one.mobile === mobile && isRecent(one.at, DAY_MS);
  const isAnybodys = (one: Shown): boolean => !one.mobile && dayInIndia(one.at) === today;
  const isOpen = (one: Shown): boolean =>
    !one.mobile && (!one.amount || one.amount >= amount) && isRecent(one.at, AT_THE_DOOR_MS);
  const held =
    codes.now().find((one) => one.amount === amount && (isHis(one) || isAnybodys(one))) ??
    codes.now().find((one) => isHis(one) || isOpen(one));
  const left = roundPaise((held?.amount ?? 0) - amount);
  // With a code for any amount he may have paid his next order, too.
  const isKept = left > 0 || (!held?.amount && !!mobile);
  const withLeft = (one: Shown): Shown[] => {
    if (one.at !== held?.at) return [one];
    return isKept ? [{ ...one, amount: Math.max(0, left), mobile }] : [];
  };
  if (held) void codes.alter((list) => list.flatMap(withLeft));
  return banks.find(({ id }) => id === held?.bank) ?? firstBank(banks);
}
