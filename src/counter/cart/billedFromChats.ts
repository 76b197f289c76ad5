import type { CartLine } from '../../foundation/records/saleRecords';
import { notedList } from '../../foundation/storage/notedList';
import { quantityOf } from '../../foundation/texts/amounts';
import { lastTen } from '../../foundation/texts/mobile';
import { DAY_MS, dayLabel, isRecent } from '../../foundation/texts/time';
import { clock } from '../../platform/clock';
import type { OpenBill } from '../checkout/checkoutState';

type Billed = Pick<CartLine, 'product_id'> & { called: string; chat: string; at: number };

/** As long as this a chat may still be read for what was ordered there. */
const WEEK_MS = 7 * DAY_MS;

const billed = notedList<Billed>('@kvr_billed_from_chats', (one) => typeof one?.chat === 'string');

/**
 * Remembers what chats have brought into a bill that is sold now. What is billed to a chat's own number the back office
 * knows, and reads there no more, unless the bill still waits on the phone.
 */
export function noteBilled({ cart, customer, from_chats = [] }: OpenBill, waits: boolean): void {
  const mobile = lastTen(customer.mobile);
  const sold = from_chats
    .filter(({ chat }) => waits || !mobile || !chat.includes(mobile))
    .flatMap(({ chat, put }) =>
      cart
        .filter((line) => put.some(({ line_id }) => line_id === line.line_id))
        .map((line) => ({
          product_id: line.product_id,
          called: `${line.product_name} ${quantityOf(line)}`,
          chat,
          at: clock.now(),
        })),
    );
  if (sold.length) void billed.alter((list) => [...list.filter(({ at }) => isRecent(at, WEEK_MS)), ...sold]);
}

/** Which of these goods the same chat has brought into a bill lately, and when; empty for none. */
export async function billedLately(
  chat: string,
  goods: readonly Pick<CartLine, 'product_id'>[],
): Promise<string> {
  await billed.load();
  const again = billed
    .now()
    .filter(({ at, ...one }) => one.chat === chat && isRecent(at, WEEK_MS))
    .filter(({ product_id }) => goods.some((line) => line.product_id === product_id));
  const last = again.at(-1);
  const names = [...new Set(again.map(({ called }) => called))].join(', ');
  return last ? `Billed from this chat already (${dayLabel(new Date(last.at))}): ${names}.` : '';
}
