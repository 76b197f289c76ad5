import { num } from '../../foundation/texts/numbers';
import { joinWithDots } from '../../foundation/texts/text';
import { mobileIncludesAny, mobileSearchDigits } from '../../foundation/texts/mobileSearch';
import { readChatNumber, valueOr } from '../../foundation/texts/typedInput';
import { createSearchFilter, memoizeSearchText } from '../../foundation/texts/wordSearch';
import type { Party } from '../../parties/partyRecords';
import type { Channel } from '../channels';
import { channelOf, type Chat } from '../chatRecords';
import { sameWaId, toWaId } from '../conversation';
import { chatName } from './chatPreview';

export type ChannelCount = { all: number; unread: number };

export function countChannels(chats: readonly Chat[]): Record<Channel, ChannelCount> {
  const counts = {
    whatsapp: { all: 0, unread: 0 },
    website: { all: 0, unread: 0 },
    instagram: { all: 0, unread: 0 },
  };
  for (const chat of chats) {
    const count = counts[channelOf(chat).key];
    count.all++;
    if (num(chat.unread_count) > 0) count.unread++;
  }
  return counts;
}

/** Minimum number of digits for a search by phone number. */
const MIN_DIGITS = 3;

/** The phone number typed into the search, as a WhatsApp id; empty if it is not a complete number. */
export const phoneNumberInSearch = (search: string): string => toWaId(valueOr(readChatNumber(search), ''));

const searchTextOf = memoizeSearchText(({ name, wa_name }: Chat) => [name ?? '', wa_name]);

/** Chats on any channel whose customer has this name or number. */
export function findChats(chats: readonly Chat[], search: string): Chat[] {
  const matchesSearch = createSearchFilter(search);
  const numbers = mobileSearchDigits(search).filter(({ length }) => length >= MIN_DIGITS);
  return chats.filter((chat) => matchesSearch(searchTextOf(chat)) || mobileIncludesAny(chat.wa_id, numbers));
}

/** A customer's mobile as it is shown. Only Indian ones are stored without their country code. */
export const withCountryCode = (mobile: string): string => (mobile.length === 10 ? `+91 ${mobile}` : mobile);

export const whatsAppIdOfParty = ({ whatsapp, mobile }: Party): string => toWaId(whatsapp || mobile);

/** Leaves out parties who already have a chat. */
export function partiesWithoutChat(parties: readonly Party[], chats: readonly Chat[]): Party[] {
  const known = new Set(chats.map(({ wa_id }) => toWaId(wa_id)));
  return parties.filter((party) => !known.has(whatsAppIdOfParty(party)));
}

/** Placeholder for a chat that the back office does not list yet, or no longer lists. */
export const emptyChat = (waId: string, more: Partial<Chat> = {}): Chat => ({
  id: 0,
  wa_id: waId,
  name: `+${waId}`,
  wa_name: null,
  assigned_to: null,
  assigned_name: null,
  chat_mode: 'human',
  is_window_active: 0,
  last_message: null,
  last_message_time: null,
  last_message_type: 'text',
  last_direction: null,
  profile_pic: null,
  unread_count: 0,
  city: null,
  state: null,
  lead_stage: null,
  account_id: 1,
  tags: null,
  label: null,
  channel: null,
  source: null,
  erp_customer_id: null,
  ...more,
});

/** A customer who writes to two of the shop's numbers has two chats. */
export const isSameChat = (one: Chat, other: Chat): boolean =>
  one.wa_id === other.wa_id && one.account_id === other.account_id;

/**
 * The opened chat as it is in the latest list. A chat that was new when it was opened may be listed under another
 * spelling of its id.
 */
export const findInLatestChats = (chats: readonly Chat[], opened: Chat): Chat =>
  chats.find((chat) => isSameChat(chat, opened)) ??
  (opened.id === 0 ? chats.find(({ wa_id }) => sameWaId(wa_id, opened.wa_id)) : undefined) ??
  opened;

/** The customer's name as the chat header shows it. */
export const customerName = (chat: Chat): string =>
  channelOf(chat).key === 'website' && !chat.name && !chat.wa_name ? 'Website Visitor' : chatName(chat);

/** Status line below the name in the chat header. */
export function chatStatusLine(chat: Chat): string {
  const where =
    channelOf(chat).place ?? (num(chat.is_window_active) === 1 ? 'Reply window open' : '24h window closed');
  return joinWithDots(
    chat.chat_mode === 'ai' && 'AI auto-reply on',
    chat.assigned_name && `Assigned to ${chat.assigned_name}`,
    where,
  );
}

/**
 * Unique key of a chat in lists. It includes the account, because a customer may write to two of the shop's numbers.
 */
export const chatRowKey = ({ wa_id, account_id }: Chat): string => `chat ${wa_id} ${account_id}`;
