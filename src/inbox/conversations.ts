import { create } from 'zustand';
import { each, inParts } from '../foundation/turns/inParts';
import { keepLatest } from '../foundation/data/keepLatest';
import { keepSame } from '../foundation/data/keepSame';
import { reasonOf } from '../foundation/requests/failures';
import { chatNotify } from '../foundation/session/chatNotify';
import { channelOfId } from './channels';
import { type Chat, isTempId } from './chatRecords';
import { chatKey, type ChatRow, merged, sameWaId, withReactions, withStored } from './conversation';
import { fetchWhatsAppMessages } from './inboxClient';
import { inboxStorage } from './inboxStorage';
import { noteNotSent } from './notSent';

export type Conversation = {
  /** The oldest first. */
  rows: readonly ChatRow[];
  /** The back office has told of it in this run. */
  isLoaded: boolean;
  /** Why the last load failed; empty once one went well. */
  problem: string;
};

const UNKNOWN: Conversation = { rows: [], isLoaded: false, problem: '' };

/** What was said in the chats that were open last, whichever is shown now. */
const useConversations = create<Record<string, Conversation | undefined>>(() => ({}));

/** A customer who writes to two of the shop's numbers has two chats with it. */
export type ChatId = Pick<Chat, 'wa_id' | 'account_id'>;

const withAccount = (id: string, { account_id }: ChatId): string =>
  account_id > 1 ? `${id}@${account_id}` : id;

/**
 * By which a chat is known on this phone, whatever way its id is written. With a word in front: a link may name
 * a chat `constructor`, which every record has.
 */
export const keyOf = (chat: ChatId): string => `chat ${withAccount(chatKey(chat.wa_id), chat)}`;
/** Names what somebody has begun to write there. */
export const draftIn = (chat: ChatId): string => `chat ${keyOf(chat)}`;
/** By which the phone keeps its copy. */
const copyOf = (chat: ChatId): string => withAccount(chat.wa_id, chat);

export const conversationOf = (chat: ChatId): Conversation =>
  useConversations.getState()[keyOf(chat)] ?? UNKNOWN;

/** What was said in a chat, for a component that shows it. */
export const useConversation = (chat: ChatId): Conversation =>
  useConversations((all) => all[keyOf(chat)]) ?? UNKNOWN;

function set(chat: ChatId, change: Partial<Conversation>): void {
  const before = conversationOf(chat);
  const after = keepSame(before, { ...before, ...change });
  if (after === before) return;
  useConversations.setState({ [keyOf(chat)]: after });
  noteNotSent(
    keyOf(chat),
    after.rows.some(({ id, status }) => isTempId(id) && status === 'failed'),
  );
}

type Alter = (rows: readonly ChatRow[]) => readonly ChatRow[];

/** Changes a chat's messages and their copy on the phone, whichever chat is shown. */
export function changeRows(chat: ChatId, alter: Alter): void {
  set(chat, { rows: alter(conversationOf(chat).rows) });
  void inboxStorage.changeMessagesCache(copyOf(chat), (rows) => [...alter(rows)]);
}

export const changeRow = (row: ChatRow, change: Partial<ChatRow>): void =>
  changeRows(row, (rows) => rows.map((one) => (one.id === row.id ? { ...one, ...change } : one)));

/** Shows what the phone has kept of a chat. From then on the copy only follows what is shown. */
export const readStored = (chat: ChatId): Promise<void> =>
  (loadsOf(chat).stored ??= inboxStorage
    .getMessagesCache(copyOf(chat))
    .then((stored) => set(chat, { rows: withStored(stored, conversationOf(chat).rows) })));

/** A chat that was deleted. */
export function forgetRows(chat: ChatId): void {
  // What is still being loaded would bring it back.
  outdate(chat);
  set(chat, UNKNOWN);
  void inboxStorage.saveMessagesCache(copyOf(chat), []);
}

const isListed = ({ id }: ChatRow): boolean => !!id && !isTempId(id);

/** The newest message that the back office is known to have, if any is. */
export const newestListed = (chat: ChatId): number | undefined =>
  // What visitors do on the website may stand there without a number.
  conversationOf(chat).rows.findLast(isListed)?.id;

type Loads = {
  /** Loads are numbered as they are asked for. */
  asked: number;
  /** The newest that is shown, or that came too late to be. */
  settled: number;
  underWay: number;
  /** The newest message that the back office knows staff have seen. */
  seenUpTo: number;
  /** Ends when what the phone kept is among what is shown. */
  stored?: Promise<void>;
};
/** As many chats as somebody goes back and forth between; the phone has copies of more. */
const MOST_CHATS = 20;
const loads = new Map<string, Loads>();

function loadsOf(chat: ChatId): Loads {
  const key = keyOf(chat);
  const known = loads.get(key) ?? { asked: 0, settled: 0, underWay: 0, seenUpTo: 0 };
  const oldest = keepLatest(loads, key, known, MOST_CHATS);
  const left = oldest && useConversations.getState()[oldest];
  // The list of chats has to hear what becomes of a message that waits.
  if (left && !left.rows.some(({ id }) => isTempId(id))) useConversations.setState({ [oldest]: undefined });
  return known;
}

/** What is being loaded now does not know of what has just happened. */
function outdate(chat: ChatId): void {
  const load = loadsOf(chat);
  load.settled = load.asked;
}

/** So many messages may still change: ticks come behind the latest, and reactions. */
const LATEST = 50;

/** The message behind which a poll looks for news; 0 for all of them. */
function pollsAfter(chat: ChatId): number {
  const { rows, isLoaded } = conversationOf(chat);
  // What visitors of the website do may stand there without a number.
  const isNumbered = isLoaded && channelOfId(chat.wa_id).key !== 'website';
  return (isNumbered && rows.filter(isListed).at(-LATEST - 1)?.id) || 0;
}

/** All that was said, when the back office has told only what comes after a message. */
function withEarlier(chat: ChatId, told: readonly ChatRow[], afterId: number): readonly ChatRow[] {
  if (!afterId || told.some(({ id }) => id <= afterId)) return told;
  return [...conversationOf(chat).rows.filter((row) => isListed(row) && row.id <= afterId), ...told];
}

/**
 * Brings a chat up to date; answers whether that worked. An answer waits for no newer one: on a slow line each
 * new message would otherwise keep those before it off the screen. `markRead` tells the back office that staff
 * have seen it.
 */
export async function loadMessages(chat: ChatId, markRead = false, afterId = 0): Promise<boolean> {
  const load = loadsOf(chat);
  const mine = ++load.asked;
  load.underWay++;
  try {
    const told = await fetchWhatsAppMessages(chat.wa_id, chat.account_id || 1, markRead, afterId);
    const fresh = withReactions(withEarlier(chat, told, afterId));
    // A chat can be written to without having been opened. What failed in it stands in the phone's copy alone,
    // which is written over below.
    await readStored(chat);
    const known = new Map(conversationOf(chat).rows.map((row) => [row.id, row]));
    // Some thousand are compared; what says the same as before is not looked at again below.
    const listed = await inParts(each(fresh, (row) => keepSame(known.get(row.id), row)));
    if (mine <= load.settled) return false;
    load.settled = mine;
    const { rows: before } = conversationOf(chat);
    set(chat, { rows: merged(before, listed), isLoaded: true, problem: '' });
    const { rows } = conversationOf(chat);
    if (markRead) load.seenUpTo = newestListed(chat) ?? 0;
    if (rows !== before) void inboxStorage.saveMessagesCache(copyOf(chat), [...rows]);
    return true;
  } catch (error) {
    console.warn('loadMessages error:', error);
    if (mine > load.settled) set(chat, { problem: reasonOf(error) });
    return false;
  } finally {
    load.underWay--;
  }
}

/** Loads a chat once a message of the phone has gone out, which no earlier load may take off the screen. */
export function loadSent(chat: ChatId): Promise<boolean> {
  outdate(chat);
  return loadMessages(chat);
}

/** Reads an open chat's news, which count as read only where somebody sees them. */
export const loadNews = (chat: ChatId, afterId = 0): Promise<boolean> =>
  loadMessages(chat, sameWaId(chatNotify.activeChat(), chat.wa_id), afterId);

/**
 * Looks for a chat's news. On a slow line each would otherwise drop the one before it, and none would ever be
 * shown.
 */
export function pollMessages(chat: ChatId): Promise<boolean> | undefined {
  const { underWay, seenUpTo } = loadsOf(chat);
  if (underWay) return undefined;
  const { rows } = conversationOf(chat);
  const hasNews = rows.some(({ id, direction }) => direction === 'incoming' && id > seenUpTo);
  return hasNews ? loadNews(chat, pollsAfter(chat)) : loadMessages(chat, false, pollsAfter(chat));
}
