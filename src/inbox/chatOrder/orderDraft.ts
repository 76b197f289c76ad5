import { getStoredDraft, saveDraft, useDraft } from '../../foundation/storage/drafts';
import { type ChatId, chatStoreKey } from '../conversations';
import type { ChatOrderLine, OrderPayment } from './chatOrder';

/** The unfinished order of a chat, kept until it is loaded into a bill or emptied. */
export type ChatOrderDraft = {
  lines: readonly ChatOrderLine[];
  address: string;
  payment: OrderPayment | null;
};

const EMPTY_ORDER: ChatOrderDraft = { lines: [], address: '', payment: null };

/** How long an unfinished order is kept. One written at night may have to wait until after a holiday. */
const KEPT_DAYS = 7;

const orderKey = (chat: ChatId): string => `order of ${chatStoreKey(chat)}`;

export const getOrderDraft = (chat: ChatId): ChatOrderDraft => getStoredDraft(orderKey(chat)) ?? EMPTY_ORDER;

export const useOrderDraft = (chat: ChatId): ChatOrderDraft => useDraft(orderKey(chat)) ?? EMPTY_ORDER;

export function changeOrderDraft(chat: ChatId, change: Partial<ChatOrderDraft>): void {
  const order = { ...getOrderDraft(chat), ...change };
  const isBegun = order.lines.length > 0 || order.address || order.payment;
  saveDraft(orderKey(chat), isBegun ? order : undefined, { days: KEPT_DAYS });
}
