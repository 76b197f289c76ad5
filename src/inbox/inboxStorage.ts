import { inTurn } from '../foundation/turns/inTurn';
import { onSignedOut } from '../foundation/session/session';
import { keptValue } from '../foundation/storage/keptValue';
import { orderedStore } from '../foundation/storage/orderedStore';
import { keyValue } from '../platform/keyValue';
import { type Chat, type ChatMessage, isTempId } from './chatRecords';
import type { ChatContactDetails } from './inboxClient';

const CHATS = '@kvr_wa_chats_cache';
const messagesKey = (waId: string): string => `@kvr_wa_msgs_${waId}`;
const contactKey = (waId: string): string => `@kvr_wa_contact_${waId}`;

const MOST_CHATS = 150;
const MOST_MESSAGES = 200;

/** One line for all copies, so that a change never writes over another. */
const next = inTurn();

/** The conversations of which the phone has copies, the longest unused first. */
const kept = orderedStore<string>('@kvr_wa_kept', (waId) => typeof waId === 'string');

async function storedList<T>(key: string): Promise<T[]> {
  const stored = await keptValue(key);
  return Array.isArray(stored) ? stored.filter(Boolean) : [];
}

const warn =
  (what: string) =>
  (error: unknown): void =>
    console.warn(`[whatsappStorage] ${what} error:`, error);

/** Each conversation's copies take up to 100 KB: those of the longest unused ones go. */
async function makeRoomFor(waId: string): Promise<void> {
  let tooMany: string[] = [];
  await kept.change((order) => {
    if (order.at(-1) === waId) return order;
    const all = [...order.filter((one) => one !== waId), waId];
    tooMany = all.slice(0, -MOST_CHATS);
    return all.slice(-MOST_CHATS);
  });
  for (const old of tooMany) {
    await keyValue.remove(messagesKey(old));
    await keyValue.remove(contactKey(old));
  }
}

async function keepMessages(waId: string, messages: ChatMessage[]): Promise<void> {
  await keyValue.set(messagesKey(waId), JSON.stringify(messages.slice(-MOST_MESSAGES)));
  await makeRoomFor(waId);
}

/** The list of chats as this run has stored it. */
let keptChats = '';

/** What the phone keeps of the inbox, to open at once and without a connection. Nothing here fails. */
export const inboxStorage = {
  /** An empty list may be a back office's hiccup and replaces nothing. */
  async saveChatsCache(chats: Chat[]): Promise<void> {
    if (!chats.length) return;
    const text = JSON.stringify(chats.slice(0, MOST_CHATS));
    await next(async () => {
      // Each poll brings them, mostly as they were.
      if (text === keptChats) return;
      await keyValue.set(CHATS, text);
      keptChats = text;
    }).catch(warn('saveChatsCache'));
  },

  getChatsCache: (): Promise<Chat[]> => next(() => storedList<Chat>(CHATS)),

  async saveMessagesCache(waId: string, messages: ChatMessage[]): Promise<void> {
    if (waId) await next(() => keepMessages(waId, messages)).catch(warn('saveMessagesCache'));
  },

  /** For what happened to a message whose chat is no longer shown. */
  async changeMessagesCache(waId: string, alter: (messages: ChatMessage[]) => ChatMessage[]): Promise<void> {
    if (!waId) return;
    await next(async () => keepMessages(waId, alter(await storedList(messagesKey(waId))))).catch(
      warn('changeMessagesCache'),
    );
  },

  getMessagesCache: async (waId: string): Promise<ChatMessage[]> =>
    waId ? next(() => storedList<ChatMessage>(messagesKey(waId))) : [],

  async saveContactCache(waId: string, details: ChatContactDetails): Promise<void> {
    if (!waId) return;
    await next(async () => {
      await keyValue.set(contactKey(waId), JSON.stringify(details));
      await makeRoomFor(waId);
    }).catch(warn('saveContactCache'));
  },

  getContactCache: async (waId: string): Promise<ChatContactDetails | null> =>
    waId ? await next(() => keptValue<ChatContactDetails>(contactKey(waId))) : null,
};

/** The chats go with whoever signs out, but for what was written and has not gone out. */
async function forgetChats(): Promise<void> {
  keptChats = '';
  await keyValue.remove(CHATS);
  for (const waId of await kept.read()) {
    const unsent = (await storedList<ChatMessage>(messagesKey(waId))).filter(({ id }) => isTempId(id));
    await keyValue.set(messagesKey(waId), JSON.stringify(unsent));
    await keyValue.remove(contactKey(waId));
  }
}
onSignedOut.add(() => void next(forgetChats).catch(warn('forgetChats')));
