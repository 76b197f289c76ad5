import { digitsOf } from '../foundation/texts/mobile';
import { DAY_MS, dayOfServerTime, readServerTime } from '../foundation/texts/time';
import { channelOfId } from './channels';
import { type ChatMessage, formatWhatsAppDay, isTempId } from './chatRecords';
import { extractReactionEmojis, REACTION_TEXT } from './messages/messageContent';
import { clock } from '../platform/clock';

/** A message as it is kept on the phone, with extra fields for messages sent from here. */
export type ChatRow = ChatMessage & {
  /** Id of the newest message in the back office when this one was written. */
  after_id?: number;
  /** The back office has refused it, so no listed message can be this one. */
  is_refused?: boolean;
  /** Id of the message that this one replies to. */
  reply_to_id?: number;
};

let lastTempId = 0;

/** Always increases, even for two messages within one millisecond. */
export function newTempId(): number {
  lastTempId = Math.max(clock.now(), lastTempId + 1);
  return lastTempId;
}

/**
 * A phone number as a WhatsApp id. Ten digits get India's code 91; longer numbers and those with a + already have a
 * country code.
 */
export function toWaId(number: string | null | undefined): string {
  const digits = digitsOf(number);
  return digits.length === 10 && !number?.startsWith('+') ? `91${digits}` : digits;
}

/**
 * Returns the same key for every spelling of a chat's id, for example with and without India's country code. A
 * foreign number has its own key, even if it ends like an Indian one.
 */
export function chatKey(waId: string | null | undefined): string {
  const id = waId ?? '';
  const digits = digitsOf(id).replace(/^0+/, '');
  return digits.length < 10 || channelOfId(id).ids ? id : toWaId(digits);
}

/** Whether two ids mean the same chat. An empty id matches nothing. */
export const sameWaId = (one: string | null | undefined, other: string | null | undefined): boolean =>
  chatKey(one) !== '' && chatKey(one) === chatKey(other);

/** Allows for a phone clock that is ahead of the back office's clock. */
const CLOCK_SLACK_MS = 600_000;

const timeOf = ({ created_at }: ChatMessage): number => readServerTime(created_at)?.getTime() ?? 0;

/**
 * Whether a message from the back office's list can be `own`, which was sent from this phone. Files are never
 * matched, because all voice notes have the same text.
 */
function isSentVersion(listed: ChatMessage, own: ChatRow): boolean {
  if (own.is_refused || own.media_url) return false;
  if (listed.direction !== 'outgoing' || listed.message !== own.message) return false;
  return own.after_id === undefined
    ? timeOf(listed) >= timeOf(own) - CLOCK_SLACK_MS
    : listed.id > own.after_id;
}

/** Whether `row` stands above a message that was written on this phone. */
function isAbove(row: ChatRow, own: ChatRow): boolean {
  // What a visitor of the website does is listed without an id.
  if (own.after_id === undefined || !row.id) return timeOf(row) <= timeOf(own);
  return (isTempId(row.id) ? (row.after_id ?? 0) : row.id) <= own.after_id;
}

/**
 * Returns the messages that the back office lists, and among them this phone's messages that are missing there, each
 * where it was written. Each listed message replaces only one message of the phone, because staff may
 * have written the same text twice, and only one of the two may have been sent.
 */
export function mergeMessages(shown: readonly ChatRow[], listed: readonly ChatRow[]): ChatRow[] {
  const merged = [...listed];
  /** For each text, the id of the last listed message that has replaced a message of this phone. */
  const replacedBy = new Map<string, number>();
  for (const row of shown) {
    if (!isTempId(row.id)) continue;
    const after = Math.max(row.after_id ?? -1, replacedBy.get(row.message) ?? -1);
    const own = after < 0 || after === row.after_id ? row : { ...row, after_id: after };
    const echo = own.message && listed.find((one) => isSentVersion(one, own));
    if (echo) replacedBy.set(own.message, echo.id);
    else if (own.status !== 'sent')
      merged.splice(merged.findLastIndex((one) => isAbove(one, own)) + 1, 0, own);
  }
  return merged;
}

/** Combines the stored messages with those that were written or loaded while the storage was being read. */
export function mergeStoredMessages(stored: readonly ChatRow[], present: readonly ChatRow[]): ChatRow[] {
  const here = new Set(present.map(({ id }) => id));
  const others = stored.filter(({ id }) => !here.has(id));
  const isLoaded = present.some(({ id }) => !isTempId(id));
  if (!isLoaded) return [...others, ...present];
  return mergeMessages(
    [...others, ...present],
    present.filter(({ id }) => !isTempId(id)),
  );
}

/** A longer text in a reaction is not an emoji, but a description such as "Reacted with a heart". */
const MAX_EMOJI_LENGTH = 4;

/** Looks for "[" first, because this runs for each of thousands of messages. */
const reactionIn = ({ message }: ChatMessage): string | undefined =>
  message.includes('[') ? REACTION_TEXT.exec(message.trim())?.[1]?.trim() : undefined;

const isReaction = (row: ChatMessage): boolean =>
  row.msg_type === 'reaction' || reactionIn(row) !== undefined;

function emojiOf(row: ChatMessage): string {
  const text = row.message.trim();
  return reactionIn(row) ?? (text.length <= MAX_EMOJI_LENGTH ? text : '👍');
}

function withEmojis<Row extends ChatMessage>(row: Row, emojis: string[]): Row {
  const reactions = [...new Set(emojis)].filter(Boolean);
  return { ...row, reactions, reaction: reactions[0] ?? null };
}

/** Shows a reaction on a message before the back office has it. */
export const addReaction = (rows: readonly ChatRow[], to: ChatMessage, emoji: string): ChatRow[] =>
  rows.map((row) =>
    messageKey(row) === messageKey(to) ? withEmojis(row, [emoji, ...extractReactionEmojis(row)]) : row,
  );

/**
 * Reactions arrive as separate messages. Attaches each to the message that it names by id, time or text, or to the
 * previous message if it names none. If several messages have that text, the last one before the reaction gets it.
 */
export function attachReactions<Row extends ChatMessage>(rows: readonly Row[]): readonly Row[] {
  const found = rows.filter(isReaction);
  if (!found.length) return rows;
  const wanted = new Set(found.map((row) => row.reply_text?.trim()));
  const named = new Map<string, Row>();
  let last: Row | undefined;
  const targets = new Map<Row, Row | undefined>();
  for (const row of rows) {
    if (isReaction(row)) {
      const name = row.reply_text?.trim();
      targets.set(row, name ? named.get(name) : last);
      continue;
    }
    for (const name of [row.message.trim(), row.created_at, row.message_id, row.id])
      if (name && wanted.has(String(name))) named.set(String(name), row);
    last = row;
  }
  const emojis = new Map<Row, string[]>();
  for (const [row, before] of targets) {
    // Within the same second a message may be listed after its reaction.
    const target = before ?? named.get(row.reply_text?.trim() ?? '');
    if (!target) continue;
    emojis.set(target, [...(emojis.get(target) ?? []), emojiOf(row)]);
    targets.set(row, target);
  }
  return rows.flatMap((row) => {
    if (targets.get(row)) return [];
    const added = emojis.get(row);
    return added ? withEmojis(row, [...extractReactionEmojis(row), ...added]) : row;
  });
}

/**
 * Unique key of a message in its chat. Events of website visitors may have no id, and several events may have the
 * same time.
 */
export const messageKey = ({ id, message_id, created_at, message }: ChatMessage): string =>
  String(id || message_id || `${created_at} ${message}`);

/** Leaves out all but the last of equal events without an id, because rows with the same key pile up in the list. */
export function withoutRepeatedEvents<Row extends ChatMessage>(rows: readonly Row[]): readonly Row[] {
  const events = new Map(rows.filter(({ id }) => !id).map((row) => [messageKey(row), row]));
  return rows.filter((row) => row.id || events.get(messageKey(row)) === row);
}

/** All messages, or those that contain the search text. */
export function searchMessages(rows: readonly ChatRow[], search: string): readonly ChatRow[] {
  const wanted = search.trim().toLowerCase();
  const has = (text: string | null): boolean => !!text?.toLowerCase().includes(wanted);
  return wanted ? rows.filter(({ message, reply_text }) => has(message) || has(reply_text)) : rows;
}

/** The date to show above a message; undefined if the message before it is from the same day. */
export function dayHeadingAbove(
  { created_at }: ChatRow,
  before?: ChatRow,
  today?: string,
): string | undefined {
  const day = dayOfServerTime(created_at);
  return day && day !== dayOfServerTime(before?.created_at)
    ? formatWhatsAppDay(created_at, today)
    : undefined;
}

/**
 * Whether the customer wrote within the last 24 hours. For that long the messaging service allows free-form replies.
 */
export function isReplyWindowOpen(rows: readonly ChatRow[], now: number): boolean {
  const last = rows.findLast(({ direction }) => direction === 'incoming');
  return !!last && now - timeOf(last) < DAY_MS;
}
