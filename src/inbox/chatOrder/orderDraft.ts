import { getDraftsByPrefix, getStoredDraft, saveDraft, useDraft } from '../../foundation/storage/drafts';
import { type ChatId, chatStoreKey } from '../conversations';
import type { ChatOrderLine, OrderPayment } from './chatOrder';

/** The unfinished order of a chat, kept until it is loaded into a bill or emptied. */
export type ChatOrderDraft = {
  lines: readonly ChatOrderLine[];
  address: string;
  payment: OrderPayment | null;
  /**
   * Whether the order is unchanged since it was read from the chat or sent there. Deleting it then loses none of
   * the staff's work.
   */
  isInChat?: boolean;
};

const EMPTY_ORDER: ChatOrderDraft = { lines: [], address: '', payment: null };

/** How long an unfinished order is kept. One written at night may have to wait until after a holiday. */
const KEPT_DAYS = 7;

const KEY_PREFIX = 'order of ';
const orderKey = (chat: ChatId): string => KEY_PREFIX + chatStoreKey(chat);

export const getOrderDraft = (chat: ChatId): ChatOrderDraft => getStoredDraft(orderKey(chat)) ?? EMPTY_ORDER;

export const useOrderDraft = (chat: ChatId): ChatOrderDraft => useDraft(orderKey(chat)) ?? EMPTY_ORDER;

export function changeOrderDraft(chat: ChatId, change: Partial<ChatOrderDraft>): void {
  const order = { ...getOrderDraft(chat), isInChat: false, ...change };
  const isBegun = order.lines.length > 0 || order.address || order.payment;
  saveDraft(orderKey(chat), isBegun ? order : undefined, { days: KEPT_DAYS });
}

/** Replaces the lines of a chat's order by those that were read from the chat. */
export function storeReadLines(chat: ChatId, lines: readonly ChatOrderLine[]): void {
  const { address, payment } = getOrderDraft(chat);
  changeOrderDraft(chat, { lines, isInChat: !address && !payment });
}

/** The number of kept orders that signing out may delete without a warning. */
export const countOrdersInChat = (): number =>
  getDraftsByPrefix<ChatOrderDraft>(KEY_PREFIX).filter(({ isInChat }) => isInChat).length;
