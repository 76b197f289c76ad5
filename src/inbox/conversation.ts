import { digitsOf } from '../foundation/texts/mobile';
import { DAY_MS, dayOfTime, readServerTime } from '../foundation/texts/time';
import { channelOfId } from './channels';
import { type ChatMessage, formatWhatsAppDay, isTempId } from './chatRecords';
import { extractReactionEmojis, REACTION } from './messages/messageContent';
import { clock } from '../platform/clock';

/** A message as the phone keeps it, with what it needs to know of those that it sends itself. */
export type ChatRow = ChatMessage & {
  /** The newest message that the back office had listed when this one was written. */
  after_id?: number;
  /** The message that this one answers. */
  reply_to_id?: number;
};

let lastTempId = 0;

/** These only rise, also for two messages within one millisecond. */
export function newTempId(): number {
  lastTempId = Math.max(clock.now(), lastTempId + 1);
  return lastTempId;
}

/** A number as WhatsApp knows it: ten digits get India's code, any others and those from abroad stay as they are. */
export function toWaId(number: string | null | undefined): string {
  const digits = digitsOf(number);
  return digits.length === 10 && !number?.startsWith('+') ? `91${digits}` : digits;
}

/**
 * One key for all ways to write a chat's id. A number from abroad is another customer's, also when its last
 * ten digits are those of one in India.
 */
export function chatKey(waId: string | null | undefined): string {
  const id = waId ?? '';
  const digits = digitsOf(id).replace(/^0+/, '');
  return digits.length < 10 || channelOfId(id).ids ? id : toWaId(digits);
}

/** Whether two ids mean one chat; nobody's id means none. */
export const sameWaId = (one: string | null | undefined, other: string | null | undefined): boolean =>
  chatKey(one) !== '' && chatKey(one) === chatKey(other);

/** Long enough for a phone's clock that is ahead of the back office's. */
const CLOCK_SLACK_MS = 600_000;

const timeOf = ({ created_at }: ChatMessage): number => readServerTime(created_at)?.getTime() ?? 0;

/** Stands in `after_id` of a message that the back office has refused: none that is listed can be it. */
export const NOT_LISTED = Number.MAX_SAFE_INTEGER;

/**
 * Whether a listed message can be what became of one of the phone's own. A file is not known by its text: all
 * voice notes have the same.
 */
function mayBe(listed: ChatMessage, own: ChatRow): boolean {
  if (own.media_url || listed.direction !== 'outgoing' || listed.message !== own.message) return false;
  return own.after_id === undefined
    ? timeOf(listed) >= timeOf(own) - CLOCK_SLACK_MS
    : listed.id > own.after_id;
}

/**
 * What the back office lists, and behind it the phone's own messages that it does not list yet. Each
 * listed one stands for a single message of the phone: "Ok" that was refused is not the "Ok" before it.
 */
export function merged(shown: readonly ChatRow[], listed: readonly ChatRow[]): ChatRow[] {
  const waiting: ChatRow[] = [];
  /** By their texts, the newest listed message that stands for one of the phone's. */
  const taken = new Map<string, number>();
  for (const row of shown) {
    if (!isTempId(row.id)) continue;
    const after = Math.max(row.after_id ?? -1, taken.get(row.message) ?? -1);
    const own = after < 0 || after === row.after_id ? row : { ...row, after_id: after };
    const echo = own.message && listed.find((one) => mayBe(one, own));
    if (echo) taken.set(own.message, echo.id);
    else if (own.status !== 'sent') waiting.push(own);
  }
  return [...listed, ...waiting];
}

/** What the phone stored of a chat, together with what came since the phone was asked for it. */
export function withStored(stored: readonly ChatRow[], present: readonly ChatRow[]): ChatRow[] {
  const here = new Set(present.map(({ id }) => id));
  const others = stored.filter(({ id }) => !here.has(id));
  const isLoaded = present.some(({ id }) => !isTempId(id));
  if (!isLoaded) return [...others, ...present];
  return merged(
    [...others, ...present],
    present.filter(({ id }) => !isTempId(id)),
  );
}

/** An emoji is no longer than this; whatever else stands in a reaction is a sentence about it. */
const LONGEST_EMOJI = 4;

/** Asked of each of thousands of messages. */
const reactionIn = ({ message }: ChatMessage): string | undefined =>
  message.includes('[') ? REACTION.exec(message.trim())?.[1]?.trim() : undefined;

const isReaction = (row: ChatMessage): boolean =>
  row.msg_type === 'reaction' || reactionIn(row) !== undefined;

function emojiOf(row: ChatMessage): string {
  const text = row.message.trim();
  return reactionIn(row) ?? (text.length <= LONGEST_EMOJI ? text : '👍');
}

function reactedWith<Row extends ChatMessage>(row: Row, emojis: string[]): Row {
  const reactions = [...new Set(emojis)].filter(Boolean);
  return { ...row, reactions, reaction: reactions[0] ?? null };
}

/** Shows a reaction on a message before the back office knows of it. */
export const withReaction = (rows: readonly ChatRow[], to: ChatMessage, emoji: string): ChatRow[] =>
  rows.map((row) =>
    rowKey(row) === rowKey(to) ? reactedWith(row, [emoji, ...extractReactionEmojis(row)]) : row,
  );

/**
 * Reactions come as messages of their own. Each goes to the message that it names by its id, its time or its
 * words, the nearest before it, or to the one before it when it names none.
 */
export function withReactions<Row extends ChatMessage>(rows: readonly Row[]): readonly Row[] {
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
    // Messages of one second may be listed behind their reactions.
    const target = before ?? named.get(row.reply_text?.trim() ?? '');
    if (!target) continue;
    emojis.set(target, [...(emojis.get(target) ?? []), emojiOf(row)]);
    targets.set(row, target);
  }
  return rows.flatMap((row) => {
    if (targets.get(row)) return [];
    const added = emojis.get(row);
    return added ? reactedWith(row, [...extractReactionEmojis(row), ...added]) : row;
  });
}

/** What tells a message from all others of its chat. A visitor of the website does several things in one minute. */
export const rowKey = ({ id, message_id, created_at, message }: ChatMessage): string =>
  String(id || message_id || `${created_at} ${message}`);

/** All messages, or those in which the search stands. */
export function findRows(rows: readonly ChatRow[], search: string): readonly ChatRow[] {
  const wanted = search.trim().toLowerCase();
  const has = (text: string | null): boolean => !!text?.toLowerCase().includes(wanted);
  return wanted ? rows.filter(({ message, reply_text }) => has(message) || has(reply_text)) : rows;
}

/** What stands above a message: its day, unless the one before it is of the same. */
export function dayLabelOf({ created_at }: ChatRow, before?: ChatRow, today?: string): string | undefined {
  const day = dayOfTime(created_at);
  return day && day !== dayOfTime(before?.created_at) ? formatWhatsAppDay(created_at, today) : undefined;
}

/** The messaging service lets the shop answer freely for a day after the customer's last message. */
export function wroteToday(rows: readonly ChatRow[], now: number): boolean {
  const last = rows.findLast(({ direction }) => direction === 'incoming');
  return !!last && now - timeOf(last) < DAY_MS;
}
