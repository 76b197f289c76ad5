import { rupees } from '../../foundation/texts/amounts';
import { isTablet } from '../../foundation/look/tablet';
import type { Order } from '../../foundation/records/orderRecords';
import { hasPin } from '../../places/orderPlace';
import { type CardPill, inLines, pillsOf, roomForPills } from './cardPills';
import { holderText, needsPin } from './cardRules';

export const orderLabel = ({ order_no, id }: Order): string => order_no || `Order #${id}`;

export const totalLabel = (order: Order): string => rupees(order.total_amount || 0);

/** What stands behind an order's number, in as many lines as a card of this width needs. */
export const pillLines = (order: Order, rush: boolean, cardWidth: number): CardPill[][] =>
  inLines(pillsOf(order, rush), roomForPills(cardWidth, orderLabel(order), totalLabel(order)));

export const hasAddress = (order: Order): boolean => !!order.delivery_address || hasPin(order);

/** How high a card's lines stand. Those of words grow with the letters that the phone is set to. */
export const WORDS = { head: 22, pills: 20, customer: 20, address: 22, items: 18, holder: 20 };
export const PIN_ROW = 36;
export const FOOT = 42;
export const PAD = 10;
export const BETWEEN = 5;

/** The list places its cards by this. It has to agree with what a card draws. */
export function cardHeight(
  order: Order,
  staffId: number,
  rush: boolean,
  width: number,
  fontScale: number,
): number {
  const { head, pills, customer, address, items, holder } = WORDS;
  const [, ...morePills] = pillLines(order, rush, width);
  const lines = [
    head,
    ...morePills.map(() => pills),
    customer,
    ...(hasAddress(order) ? [address] : []),
    ...(needsPin(order) ? [PIN_ROW] : []),
    items,
    ...(holderText(order, staffId, 0) ? [holder] : []),
  ];
  const words = lines.reduce((sum, line) => sum + (isTablet ? line + 4 : line) * fontScale, 0);
  return Math.ceil(2 * (PAD + 1) + words + lines.length * BETWEEN + FOOT);
}
