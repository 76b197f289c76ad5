import { create } from 'zustand';
import { keepSame } from '../foundation/keepSame';
import { newestWins } from '../foundation/newestWins';
import { reasonOf } from '../foundation/requests/failures';
import { type Chat, isTempId } from './chatRecords';
import { chatKey, type ChatRow, merged, withReactions, withStored } from './conversation';
import { fetchWhatsAppMessages } from './inboxClient';
import { inboxStorage } from './inboxStorage';

export type Conversation = {
  /** The oldest first. */
  rows: readonly ChatRow[];
  /** The back office has told of it in this run. */
  isLoaded: boolean;
  /** Why the last load failed; empty once one went well. */
  problem: string;
};

const UNKNOWN: Conversation = { rows: [], isLoaded: false, problem: '' };

/** What was said in every chat that was open in this run, whichever is shown now. */
const useConversations = create<Record<string, Conversation | undefined>>(() => ({}));

export const conversationOf = (waId: string): Conversation =>
  useConversations.getState()[chatKey(waId)] ?? UNKNOWN;

/** The same for a component. */
export const useConversation = (waId: string): Conversation =>
  useConversations((all) => all[chatKey(waId)]) ?? UNKNOWN;

function set(waId: string, change: Partial<Conversation>): void {
  const before = conversationOf(waId);
  const after = keepSame(before, { ...before, ...change });
  if (after !== before) useConversations.setState({ [chatKey(waId)]: after });
}

type Alter = (rows: readonly ChatRow[]) => readonly ChatRow[];

/** Changes a chat's messages and their copy on the phone, whichever chat is shown. */
export function changeRows(waId: string, alter: Alter): void {
  set(waId, { rows: alter(conversationOf(waId).rows) });
  void inboxStorage.changeMessagesCache(waId, (rows) => [...alter(rows)]);
}

export const changeRow = (waId: string, id: number, change: Partial<ChatRow>): void =>
  changeRows(waId, (rows) => rows.map((row) => (row.id === id ? { ...row, ...change } : row)));

/** Shows what the phone has kept of a chat. */
export async function readStored(waId: string): Promise<void> {
  const stored = await inboxStorage.getMessagesCache(waId);
  set(waId, { rows: withStored(stored, conversationOf(waId).rows) });
}

/** A chat that was deleted. */
export function forgetRows(waId: string): void {
  set(waId, UNKNOWN);
  void inboxStorage.saveMessagesCache(waId, []);
}

/** The newest message that the back office is known to have, if any is. */
export const newestListed = (waId: string): number | undefined =>
  conversationOf(waId).rows.findLast(({ id }) => !isTempId(id))?.id;

type Loads = { newest: ReturnType<typeof newestWins>; underWay: number; seenUpTo: number };
const loads = new Map<string, Loads>();

function loadsOf(waId: string): Loads {
  const key = chatKey(waId);
  const known = loads.get(key) ?? { newest: newestWins(), underWay: 0, seenUpTo: 0 };
  loads.set(key, known);
  return known;
}

type Loaded = Pick<Chat, 'wa_id' | 'account_id'>;

/**
 * Brings a chat up to date; answers whether that worked. `markRead` tells the back office that staff have seen
 * it.
 */
export async function loadMessages({ wa_id, account_id }: Loaded, markRead = false): Promise<boolean> {
  const load = loadsOf(wa_id);
  const isNewest = load.newest.ask();
  load.underWay++;
  try {
    const listed = withReactions(await fetchWhatsAppMessages(wa_id, account_id || 1, markRead));
    if (!isNewest()) return false;
    const { rows: before } = conversationOf(wa_id);
    set(wa_id, { rows: merged(before, listed), isLoaded: true, problem: '' });
    const { rows } = conversationOf(wa_id);
    if (markRead) load.seenUpTo = newestListed(wa_id) ?? 0;
    if (rows !== before) void inboxStorage.saveMessagesCache(wa_id, [...rows]);
    return true;
  } catch (error) {
    console.warn('loadMessages error:', error);
    if (isNewest()) set(wa_id, { problem: reasonOf(error) });
    return false;
  } finally {
    load.underWay--;
  }
}

/**
 * The same for a poll. On a slow line each would otherwise drop the one before it, and none would ever be
 * shown.
 */
export function pollMessages(chat: Loaded): Promise<boolean> | undefined {
  const { underWay, seenUpTo } = loadsOf(chat.wa_id);
  if (underWay) return undefined;
  const { rows } = conversationOf(chat.wa_id);
  const hasNews = rows.some(({ id, direction }) => direction === 'incoming' && id > seenUpTo);
  return loadMessages(chat, hasNews);
}
