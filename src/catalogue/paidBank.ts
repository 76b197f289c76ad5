import type { CatalogBank } from '../foundation/records/catalogRecords';
import { notedList } from '../foundation/storage/notedList';
import { lastTen } from '../foundation/texts/mobile';
import { roundPaise } from '../foundation/texts/numbers';
import { DAY_MS, dayInIndia, isRecent } from '../foundation/texts/time';
import { clock } from '../platform/clock';

/** The bank that a payment most likely goes to. */
export const firstBank = (banks: CatalogBank[]): CatalogBank | undefined =>
  banks.find(({ show_qr, upi_id }) => show_qr && upi_id) ?? banks.find(({ upi_id }) => upi_id) ?? banks[0];

const WEEK_MS = 7 * DAY_MS;

/**
 * A bank's code for an amount: one that was sent to somebody's chat, or one that was held out at the door or the counter, with
 * its customer's number once it is known whose it is.
 */
type Shown = { bank: number; amount: number; at: number; sentTo?: string; mobile?: string };

const codes = notedList<Shown>('@kvr_codes_shown', (one) => typeof one?.bank === 'number');

/** Who writes on the website or on Instagram has no number, though there may be digits in his chat's name: it stands for him. */
const isName = (chat = ''): boolean => /[a-z]/i.test(chat);
const personIn = (chat: string): string => (isName(chat) ? chat : lastTen(chat));

/** It was held out, or sent to a chat. */
export function noteShown({ id: bank }: Pick<CatalogBank, 'id'>, amount: number, chat?: string): void {
  const one = { bank, amount, at: clock.now(), ...(chat && { sentTo: personIn(chat) }) };
  void codes.alter((list) => [
    one,
    ...list.filter(({ at, sentTo }) => isRecent(at, sentTo ? WEEK_MS : DAY_MS)),
  ]);
}

const isSentTo = (person: string, { sentTo, at }: Shown, within = DAY_MS): boolean =>
  !!person && sentTo === person && isRecent(at, within);

/** As long as it takes to pay, and to enter that at the same door. */
const AT_THE_DOOR_MS = 10 * 60_000;

/**
 * The bank that a customer has paid this amount by UPI: that of a code which he was sent within a day, whatever came on top of
 * its amount, or within a week for just this, as he may have ordered for another day. Else it is that of a code which was held
 * out for just this today, maybe hours before it is entered. Just now it may have been held out without an amount, or for two
 * orders together. Each code is one customer's: the next one may have paid with that on the counter.
 */
export async function paidBank(
  banks: CatalogBank[],
  amount: number,
  payer?: string,
): Promise<CatalogBank | undefined> {
  await codes.load();
  const today = dayInIndia();
  const mobile = lastTen(payer);
  const isSent = (one: Shown): boolean => isSentTo(mobile, one);
  // The number of who has none in his chat is known only from his order.
  const isForThis = (one: Shown): boolean =>
    dayInIndia(one.at) === today &&
    (!one.mobile || one.mobile === mobile) &&
    (!one.sentTo || isName(one.sentTo));
  const isOpen = ({ sentTo, mobile: whose, amount: most, at }: Shown): boolean =>
    !sentTo && (!whose || whose === mobile) && (!most || most >= amount) && isRecent(at, AT_THE_DOOR_MS);
  const held =
    codes.now().find((one) => one.amount === amount && (isSentTo(mobile, one, WEEK_MS) || isForThis(one))) ??
    codes.now().find((one) => isSent(one) || isOpen(one));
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
