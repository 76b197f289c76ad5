import { type Channel, channelOfId, CHANNELS } from './channels';
import { ADMIN_HOST, API_BASE_URL, MEDIA_HOST, WA_MEDIA_STAFF_ID } from '../foundation/config';
import { num } from '../foundation/texts/numbers';
import {
  isFlagSet,
  isRecord,
  numOr,
  optionalList,
  recordsOrEmpty,
  type Row,
} from '../foundation/records/rows';
import { primitiveText, textOf } from '../foundation/texts/text';
import { clockLabel, dayInIndia, dayLabel, daysAgo, readServerTime, weekday } from '../foundation/texts/time';
import { webCardOf, webEventOf, webVisitorOf } from './website/websiteRecords';
import { clock } from '../platform/clock';

/**
 * A conversation on WhatsApp, on Instagram or in the website's chat. Times are strings as the back office sends them.
 */
export type Chat = ReturnType<typeof chatOf>;

export type ChatMessage = ReturnType<typeof chatMessageOf> & {
  /** Idempotency key. Only messages sent from this phone have it. */
  client_ref?: string;
  /** Name of the file, if this phone is sending one. */
  file_name?: string;
};

/**
 * Whether a message id was given by this phone, because the back office does not have the message yet. Ids from the
 * messaging service are strings, and never temporary.
 */
export const isTempId = (id: unknown): boolean => typeof id === 'number' && id > 1_000_000_000_000;

/** The text to show for a message; empty for orders and locations, which are sent as JSON. */
export const readable = (text: string | null): string => (text && !/^\s*\{"/.test(text) ? text : '');

/** The first of these fields with a value. A plain loop, as it runs a dozen times per message. */
function firstValue(row: Row, ...names: string[]): unknown {
  for (const name of names) if (row[name]) return row[name];
  return undefined;
}

const textIn = (row: Row, ...names: string[]): string | null => textOf(firstValue(row, ...names)) || null;

const chatOf = (row: Row) => ({
  /** 0 while the back office does not know the conversation yet. */
  id: num(row.id),
  /** The conversation's key: the customer's number with its country code, "web_…" or "ig_…". */
  wa_id: textOf(firstValue(row, 'wa_id', 'phone')),
  /** Name under which the shop saved the customer. */
  name: textIn(row, 'name'),
  /** Name that the customer has chosen for themselves. */
  wa_name: textIn(row, 'wa_name'),
  assigned_to: row.assigned_to ? num(row.assigned_to) : null,
  assigned_name: textIn(row, 'assigned_name'),
  /** "ai" while the AI assistant replies by itself. */
  chat_mode: row.chat_mode === 'ai' ? ('ai' as const) : ('human' as const),
  /** 1 while the messaging service allows free-form replies. */
  is_window_active: isFlagSet(row.is_window_active) ? 1 : 0,
  last_message: textIn(row, 'last_message'),
  last_message_time: textIn(row, 'last_message_time'),
  last_message_type: textOf(row.last_message_type, 'text'),
  last_direction: textIn(row, 'last_direction'),
  profile_pic: textIn(row, 'profile_pic'),
  unread_count: num(row.unread_count),
  city: textIn(row, 'city'),
  state: textIn(row, 'state'),
  lead_stage: textIn(row, 'lead_stage'),
  /** Which of the shop's numbers the conversation uses. */
  account_id: numOr(row.account_id, 1),
  tags: row.tags || null,
  label: textIn(row, 'label'),
  channel: textIn(row, 'channel'),
  source: textIn(row, 'source'),
  /** The customer that a website visitor was linked to. */
  erp_customer_id: row.erp_customer_id ? num(row.erp_customer_id) : null,
});

/** Reads a message. `waId` and `accountId` are used if the row does not name its conversation. */
export function chatMessageOf(row: Row, waId: string, accountId: number) {
  const direction = row.direction === 'outgoing' ? ('outgoing' as const) : ('incoming' as const);
  const { sender, web_cards, web_event, web_visitor } = row;
  return {
    /** Above 1,000,000,000,000 until the back office has the message; see `isTempId`. */
    id: num(row.id),
    wa_id: textOf(row.wa_id, waId),
    /** The messaging service's own id, which reactions and replies point to. */
    message_id: textIn(row, 'message_id'),
    message: textOf(row.message),
    msg_type: textOf(row.msg_type, 'text'),
    direction,
    /** "received" for a customer's message, otherwise "pending", "sent", "delivered", "read" or "failed". */
    status: textOf(row.status, direction === 'incoming' ? 'received' : 'sent'),
    media_id: textIn(row, 'media_id', 'mediaId'),
    media_url: textIn(
      row,
      'media_url',
      'mediaUrl',
      'attachment_url',
      'file_url',
      'url',
      'file_path',
      'media_path',
    ),
    image_url: textIn(row, 'image_url', 'imageUrl'),
    mime_type: textIn(row, 'mime_type'),
    /** Text of the message that this one replies to. */
    reply_text: textIn(row, 'reply_text'),
    reaction: textIn(row, 'reaction', 'emoji', 'user_reaction', 'reaction_emoji'),
    reactions: (row.reactions || null) as unknown,
    created_at: textOf(row.created_at, new Date(clock.now()).toISOString()),
    account_id: numOr(row.account_id, accountId),
    staff_name: textIn(row, 'staff_name'),
    /** "ai" or "staff". */
    ...(sender ? { sender: textOf(sender) } : null),
    /** Cards that the website showed below the message. */
    ...(Array.isArray(web_cards) && web_cards.length
      ? { web_cards: recordsOrEmpty(web_cards).map(webCardOf) }
      : null),
    /** Instead of a text: what a website visitor did, or who they are. */
    ...(web_event ? { web_event: webEventOf(web_event) } : null),
    ...(isRecord(web_visitor) ? { web_visitor: webVisitorOf(web_visitor) } : null),
  };
}

export const chatsOf = (rows: Row[]): Chat[] => rows.map(chatOf);

/** The messages of one conversation. */
export const messagesOf = (list: unknown, waId: string, accountId: number): ChatMessage[] =>
  optionalList(list).map((row) => chatMessageOf(row, waId, accountId));

const tokensOf = (value: unknown): string[] =>
  (Array.isArray(value) ? value.map(primitiveText).join() : textOf(value))
    .toLowerCase()
    .split(/[\s,;|/]+/)
    .filter(Boolean);

const AD_TAGS = ['ad', 'ads', 'meta_ad', 'lead_ad', 'click_to_whatsapp', 'ctwa'];

type ChatSource = { isInstagram: boolean; isAd: boolean; isWebsite: boolean };

/** Where a conversation comes from. If it is neither from Instagram nor from the website, it is on WhatsApp. */
export function chatSource(
  chat: Partial<Pick<Chat, 'wa_id' | 'channel' | 'source' | 'tags' | 'label'>> | null | undefined,
): ChatSource {
  const id = textOf(chat?.wa_id).toLowerCase();
  const channel = textOf(chat?.channel || chat?.source).toLowerCase();
  const tokens = [...tokensOf(chat?.tags), ...tokensOf(chat?.label)];
  const is = (...names: string[]): boolean =>
    names.includes(channel) || tokens.some((token) => names.includes(token));
  const isFrom = (key: Channel): boolean =>
    channelOfId(id).key === key || is(...CHANNELS.find((channel) => channel.key === key)!.names);
  return {
    isInstagram: isFrom('instagram'),
    isAd: tokens.some((token) => AD_TAGS.includes(token)),
    isWebsite: isFrom('website'),
  };
}

/** The channel that a chat is listed under. */
export function channelOf(chat: Chat): (typeof CHANNELS)[number] {
  const { isWebsite, isInstagram } = chatSource(chat);
  const key = isWebsite ? 'website' : isInstagram ? 'instagram' : 'whatsapp';
  return CHANNELS.find((channel) => channel.key === key)!;
}

/** Avatar colours. They only help to tell customers apart. */
const AVATAR_COLORS = [
  '#2563EB',
  '#16A34A',
  '#9333EA',
  '#EA580C',
  '#0891B2',
  '#DB2777',
  '#65A30D',
  '#D97706',
] as const;

/** The same colour for the same key, on every phone. */
export function getAvatarColor(key: string | null | undefined): string {
  let hash = 0;
  for (const unit of (key || '?').split('')) hash = (hash * 31 + unit.charCodeAt(0)) >>> 0;
  return AVATAR_COLORS[hash % AVATAR_COLORS.length] ?? AVATAR_COLORS[0];
}

type Time = string | null | undefined;

/** For lists: "03:45 pm" for today, "Yesterday", "Thu" within a week, otherwise "17 Dec". Empty without a time. */
export function formatWhatsAppTime(time: Time, today?: string): string {
  const date = readServerTime(time);
  if (!date) return '';
  const days = daysAgo(date, today);
  if (days === 0) return clockLabel(date);
  if (days === 1) return 'Yesterday';
  return days < 7 ? weekday(date).slice(0, 3) : dayLabel(date);
}

/** For bubbles: "03:45 pm". */
export function formatWhatsAppClock(time: Time): string {
  const date = readServerTime(time);
  return date ? clockLabel(date) : '';
}

/** For the line between two days: "Today", "Yesterday", "Thursday", "17 Dec" or "17 Dec 2025". */
export function formatWhatsAppDay(time: Time, today = dayInIndia()): string {
  const date = readServerTime(time);
  if (!date) return '';
  const days = daysAgo(date, today);
  if (days === 0) return 'Today';
  if (days === 1) return 'Yesterday';
  if (days > 1 && days < 7) return weekday(date);
  const year = dayInIndia(date.getTime()).slice(0, 4);
  return today.startsWith(year) ? dayLabel(date) : `${dayLabel(date)} ${year}`;
}

const FULL_URL = /^(https?:\/\/|data:|file:\/\/|content:|blob:)/i;
const SERVER_PATH = /^(\/|uploads\/)/;
const FILE_NAME = /^[^?]*\.(jpe?g|png|webp|gif|mp4|pdf|aac|mp3|ogg|wav)(\?|$)/i;
/** A file id of the messaging service. */
const MEDIA_ID = /^\d{10,25}$/;

const OWN_HOSTS = [ADMIN_HOST, MEDIA_HOST].map((host) => `${host}/`);

/**
 * Some messages have the URL or id of their file as their text. A URL that a customer has typed is only used if it
 * leads to the shop's own servers: loading any other would tell the sender when and where it was read.
 */
function fileReferenceIn({ message, direction, msg_type }: Row): string | undefined {
  const text = typeof message === 'string' ? message.trim() : '';
  const isTyped = direction === 'incoming' && (msg_type || 'text') === 'text';
  if (isTyped && FULL_URL.test(text) && !OWN_HOSTS.some((own) => text.startsWith(own))) return undefined;
  const isFile = [FULL_URL, SERVER_PATH, FILE_NAME, MEDIA_ID].some((form) => form.test(text));
  return isFile ? text : undefined;
}

/** URL of a message's photo, voice note or document; empty if it has none. */
export function getMediaSourceUrl(message: object | null | undefined): string {
  const row = (message ?? {}) as Row;
  const named = firstValue(
    row,
    'local_uri',
    'media_url',
    'attachment_url',
    'image_url',
    'url',
    'file_url',
    'file_path',
    'media_path',
    'media_id',
  );
  const found = named ?? fileReferenceIn(row);
  if (typeof found !== 'string') return '';
  const reference = found.trim();
  if (!reference || FULL_URL.test(reference)) return reference;
  if (SERVER_PATH.test(reference)) return `${ADMIN_HOST}/${reference.replace(/^\//, '')}`;
  return `${API_BASE_URL}/wa-media/${encodeURIComponent(reference)}?salesman_id=${encodeURIComponent(WA_MEDIA_STAFF_ID)}`;
}
