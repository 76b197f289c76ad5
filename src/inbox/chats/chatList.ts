import { num } from '../../foundation/texts/numbers';
import { dotted } from '../../foundation/texts/text';
import { hasNumber, soughtNumbers } from '../../foundation/texts/soughtNumbers';
import { readMobile, valueOr } from '../../foundation/texts/typed';
import { meantBy, searchedOnce } from '../../foundation/texts/wordSearch';
import type { Party } from '../../parties/partyRecords';
import type { Channel } from '../channels';
import { type Chat, channelOf } from '../chatRecords';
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

/** From here on a search by digits is one by number. */
const FEWEST_DIGITS = 3;

/** The number that somebody has typed into the search to write to it; empty when it is none yet. */
export const numberIn = (search: string): string => toWaId(valueOr(readMobile(search), ''));

const searched = searchedOnce(({ name, wa_name }: Chat) => [name ?? '', wa_name]);

/** Chats on any channel whose customer is called so or has this number. */
export function findChats(chats: readonly Chat[], search: string): Chat[] {
  const isMeant = meantBy(search);
  const numbers = soughtNumbers(search).filter(({ length }) => length >= FEWEST_DIGITS);
  return chats.filter((chat) => isMeant(searched(chat)) || hasNumber(chat.wa_id, numbers));
}

export const whatsAppOf = ({ whatsapp, mobile }: Party): string => toWaId(whatsapp || mobile);

/** Whoever has a chat already is not listed twice. */
export function withoutChats(parties: readonly Party[], chats: readonly Chat[]): Party[] {
  const known = new Set(chats.map(({ wa_id }) => toWaId(wa_id)));
  return parties.filter((party) => !known.has(whatsAppOf(party)));
}

/** A chat that the back office does not list yet, or not any more. */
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

/** One customer may write to two of the shop's numbers: those are two chats. */
export const isSameChat = (one: Chat, other: Chat): boolean =>
  one.wa_id === other.wa_id && one.account_id === other.account_id;

/** The open chat as the list has it by now: one that was new when it was opened may be listed under another id. */
export const latestOf = (chats: readonly Chat[], opened: Chat): Chat =>
  chats.find((chat) => isSameChat(chat, opened)) ??
  (opened.id === 0 ? chats.find(({ wa_id }) => sameWaId(wa_id, opened.wa_id)) : undefined) ??
  opened;

/** As the head of a conversation calls its customer. */
export const customerName = (chat: Chat): string =>
  channelOf(chat).key === 'website' && !chat.name && !chat.wa_name ? 'Website Visitor' : chatName(chat);

/** What stands below the name in the head of a conversation. */
export function factsOf(chat: Chat): string {
  const where =
    channelOf(chat).place ?? (num(chat.is_window_active) === 1 ? 'Reply window open' : '24h window closed');
  return dotted(
    chat.chat_mode === 'ai' && 'AI auto-reply on',
    chat.assigned_name && `Assigned to ${chat.assigned_name}`,
    where,
  );
}

/** By which lists know a chat; one customer may write to two of the shop's numbers. */
export const chatRowKey = ({ wa_id, account_id }: Chat): string => `chat ${wa_id} ${account_id}`;
