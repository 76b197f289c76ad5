import { create } from 'zustand';
import { mapInSlices, runInSlices } from '../foundation/turns/runInSlices';
import { setInLruMap } from '../foundation/data/setInLruMap';
import { reuseUnchanged } from '../foundation/data/reuseUnchanged';
import { describeError } from '../foundation/requests/failures';
import { chatNotify } from '../foundation/session/chatNotify';
import { channelOfId } from './channels';
import { type Chat, isTempId } from './chatRecords';
import {
  attachReactions,
  chatKey,
  type ChatRow,
  mergeMessages,
  mergeStoredMessages,
  sameWaId,
  withoutRepeatedEvents,
} from './conversation';
import { fetchWhatsAppMessages } from './inboxClient';
import { inboxStorage } from './inboxStorage';
import { setHasFailedMessage } from './failedMessages';

export type Conversation = {
  /** Oldest first. */
  rows: readonly ChatRow[];
  /** Whether the messages have been loaded from the back office since the app started. */
  isLoaded: boolean;
  /** Why the last load failed; empty if it did not. */
  problem: string;
};

const NOT_LOADED: Conversation = { rows: [], isLoaded: false, problem: '' };

/** The messages of the chats that were opened last. */
const useConversations = create<Record<string, Conversation | undefined>>(() => ({}));

/** A customer who writes to two of the shop's numbers has two chats, so the account is part of the id. */
export type ChatId = Pick<Chat, 'wa_id' | 'account_id'>;

const withAccount = (id: string, { account_id }: ChatId): string =>
  account_id > 1 ? `${id}@${account_id}` : id;

/**
 * Key of a chat in memory, the same for all spellings of its id. The prefix is needed because a link may contain an
 * id such as `constructor`, which every object has as a property.
 */
export const chatStoreKey = (chat: ChatId): string => `chat ${withAccount(chatKey(chat.wa_id), chat)}`;
/** Key under which a chat's unsent text is kept. */
export const unsentTextKey = (chat: ChatId): string => `chat ${chatStoreKey(chat)}`;
/** Key of a chat in `inboxStorage`. */
const cacheKey = (chat: ChatId): string => withAccount(chat.wa_id, chat);

export const getConversation = (chat: ChatId): Conversation =>
  useConversations.getState()[chatStoreKey(chat)] ?? NOT_LOADED;

/** A chat's messages, for components that show them. */
export const useConversation = (chat: ChatId): Conversation =>
  useConversations((all) => all[chatStoreKey(chat)]) ?? NOT_LOADED;

function changeConversation(chat: ChatId, change: Partial<Conversation>): void {
  const before = getConversation(chat);
  const after = reuseUnchanged(before, { ...before, ...change });
  if (after === before) return;
  useConversations.setState({ [chatStoreKey(chat)]: after });
  setHasFailedMessage(
    chatStoreKey(chat),
    after.rows.some(({ id, status }) => isTempId(id) && status === 'failed'),
  );
}

type Alter = (rows: readonly ChatRow[]) => readonly ChatRow[];

/** Changes a chat's messages in memory and in the cached copy, also when another chat is open. */
export function changeMessages(chat: ChatId, alter: Alter): void {
  changeConversation(chat, { rows: alter(getConversation(chat).rows) });
  void inboxStorage.changeMessagesCache(cacheKey(chat), (rows) => [...alter(rows)]);
}

export const changeMessage = (row: ChatRow, change: Partial<ChatRow>): void =>
  changeMessages(row, (rows) => rows.map((one) => (one.id === row.id ? { ...one, ...change } : one)));

/** Adds the cached messages of a chat to what is shown. Done once; after that the cache is only written to. */
export const showStoredMessages = (chat: ChatId): Promise<void> =>
  (loadStateOf(chat).stored ??= inboxStorage
    .getMessagesCache(cacheKey(chat))
    .then((stored) =>
      changeConversation(chat, { rows: mergeStoredMessages(stored, getConversation(chat).rows) }),
    ));

/** Removes the messages of a deleted chat from the phone. */
export function forgetMessages(chat: ChatId): void {
  // A load that is still running would bring them back.
  ignoreRunningLoads(chat);
  changeConversation(chat, NOT_LOADED);
  void inboxStorage.saveMessagesCache(cacheKey(chat), []);
}

const isListed = ({ id }: ChatRow): boolean => !!id && !isTempId(id);

/** Id of the newest message that the back office has; undefined if it has none. */
export const newestListedId = (chat: ChatId): number | undefined =>
  // Events of website visitors may have no id.
  getConversation(chat).rows.findLast(isListed)?.id;

type LoadState = {
  /** Number of the last load that was started. */
  asked: number;
  /** Results of loads up to this number are already shown or outdated. */
  settled: number;
  underWay: number;
  /** Id of the newest message that was marked as read in the back office. */
  seenUpTo: number;
  /** Resolves when the cached messages have been added to what is shown. */
  stored?: Promise<void>;
};
/** How many chats stay in memory. Older ones are read from the phone's cache again. */
const MAX_CHATS = 20;
const loadStates = new Map<string, LoadState>();

function loadStateOf(chat: ChatId): LoadState {
  const key = chatStoreKey(chat);
  const known = loadStates.get(key) ?? { asked: 0, settled: 0, underWay: 0, seenUpTo: 0 };
  const oldest = setInLruMap(loadStates, key, known, MAX_CHATS);
  const left = oldest && useConversations.getState()[oldest];
  // Keep a chat with an unsent message, because the chat list shows whether the message is sent or fails.
  if (left && !left.rows.some(({ id }) => isTempId(id))) useConversations.setState({ [oldest]: undefined });
  return known;
}

/** Makes running loads ignore their results, which are from before the latest change to the chat. */
function ignoreRunningLoads(chat: ChatId): void {
  const load = loadStateOf(chat);
  load.settled = load.asked;
}

/**
 * Every poll reloads this many of the latest messages, because their delivery status and reactions may still change.
 */
const POLLED_MESSAGES = 50;

/** Id of the message after which a poll loads; 0 loads them all. */
function pollAfterId(chat: ChatId): number {
  const { rows, isLoaded } = getConversation(chat);
  // Events of website visitors may have no id, so website chats are always loaded as a whole.
  const isNumbered = isLoaded && channelOfId(chat.wa_id).key !== 'website';
  return (isNumbered && rows.filter(isListed).at(-POLLED_MESSAGES - 1)?.id) || 0;
}

/** Adds the earlier messages again if the back office has only sent those after `afterId`. */
function withEarlier(chat: ChatId, loaded: readonly ChatRow[], afterId: number): readonly ChatRow[] {
  if (!afterId || loaded.some(({ id }) => id <= afterId)) return loaded;
  return [...getConversation(chat).rows.filter((row) => isListed(row) && row.id <= afterId), ...loaded];
}

/**
 * Loads a chat's messages; returns whether that worked. A result is shown even while a newer load is running, because
 * frequent new messages would otherwise keep a slow connection from showing any of them.
 */
export async function loadMessages(chat: ChatId, markRead = false, afterId = 0): Promise<boolean> {
  const load = loadStateOf(chat);
  const loadNumber = ++load.asked;
  load.underWay++;
  try {
    const loaded = await fetchWhatsAppMessages(chat.wa_id, chat.account_id || 1, markRead, afterId);
    const fresh = attachReactions(withEarlier(chat, withoutRepeatedEvents(loaded), afterId));
    // Messages can be sent to a chat that was never opened. Those that failed are only in the cached copy, which is
    // overwritten below, so read it first.
    await showStoredMessages(chat);
    const known = new Map(getConversation(chat).rows.map((row) => [row.id, row]));
    // Unchanged messages stay the same objects, so that thousands of them are not processed again below.
    const listed = await runInSlices(mapInSlices(fresh, (row) => reuseUnchanged(known.get(row.id), row)));
    if (loadNumber <= load.settled) return false;
    load.settled = loadNumber;
    const { rows: before } = getConversation(chat);
    changeConversation(chat, { rows: mergeMessages(before, listed), isLoaded: true, problem: '' });
    const { rows } = getConversation(chat);
    if (markRead) load.seenUpTo = newestListedId(chat) ?? 0;
    if (rows !== before) void inboxStorage.saveMessagesCache(cacheKey(chat), [...rows]);
    return true;
  } catch (error) {
    console.warn('loadMessages error:', error);
    if (loadNumber > load.settled) changeConversation(chat, { problem: describeError(error) });
    return false;
  } finally {
    load.underWay--;
  }
}

/**
 * Reloads a chat after a message was sent. Loads that started before are ignored, because they would remove the
 * message from the screen.
 */
export function reloadAfterSending(chat: ChatId): Promise<boolean> {
  ignoreRunningLoads(chat);
  return loadMessages(chat);
}

/** Loads the new messages of an open chat. They are only marked as read if the chat is visible. */
export const loadNewMessages = (chat: ChatId, afterId = 0): Promise<boolean> =>
  loadMessages(chat, sameWaId(chatNotify.activeChat(), chat.wa_id), afterId);

/** Polls a chat for new messages. Skipped during a load, so that polls do not pile up on a slow connection. */
export function pollMessages(chat: ChatId): Promise<boolean> | undefined {
  const { underWay, seenUpTo } = loadStateOf(chat);
  if (underWay) return undefined;
  const { rows } = getConversation(chat);
  const hasNews = rows.some(({ id, direction }) => direction === 'incoming' && id > seenUpTo);
  return hasNews ? loadNewMessages(chat, pollAfterId(chat)) : loadMessages(chat, false, pollAfterId(chat));
}
