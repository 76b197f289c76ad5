import { createMutex } from '../foundation/turns/createMutex';
import { onSignedOut } from '../foundation/session/session';
import { readStoredValue } from '../foundation/storage/storedValue';
import { createListStore } from '../foundation/storage/createListStore';
import { keyValue } from '../platform/keyValue';
import { type Chat, type ChatMessage, isTempId } from './chatRecords';
import type { ChatContactDetails } from './inboxClient';

const CHATS_KEY = '@kvr_wa_chats_cache';
const messagesKey = (waId: string): string => `@kvr_wa_msgs_${waId}`;
const contactKey = (waId: string): string => `@kvr_wa_contact_${waId}`;

const MAX_CHATS = 150;
const MAX_MESSAGES = 200;

/** Mutex for all cached data, so that changes never overwrite each other. */
const runExclusive = createMutex();

/** Ids of the chats with cached data, longest unused first. */
const cachedChatIds = createListStore<string>('@kvr_wa_kept', (waId) => typeof waId === 'string');

async function storedList<T>(key: string): Promise<T[]> {
  const stored = await readStoredValue(key);
  return Array.isArray(stored) ? stored.filter(Boolean) : [];
}

const warnOf =
  (what: string) =>
  (error: unknown): void =>
    console.warn(`[whatsappStorage] ${what} error:`, error);

/** Removes a chat's cached data, except for messages that were not sent yet. */
async function removeCachedChat(waId: string): Promise<void> {
  const key = messagesKey(waId);
  const unsent = (await storedList<ChatMessage>(key)).filter(({ id }) => isTempId(id));
  await (unsent.length ? keyValue.set(key, JSON.stringify(unsent)) : keyValue.remove(key));
  await keyValue.remove(contactKey(waId));
}

/** A chat's cached data takes up to 100 KB, so the longest unused chats are removed. */
async function makeRoomFor(waId: string): Promise<void> {
  let tooMany: string[] = [];
  await cachedChatIds.change((order) => {
    if (order.at(-1) === waId) return order;
    const all = [...order.filter((one) => one !== waId), waId];
    tooMany = all.slice(0, -MAX_CHATS);
    return all.slice(-MAX_CHATS);
  });
  for (const old of tooMany) await removeCachedChat(old);
}

async function keepMessages(waId: string, messages: ChatMessage[]): Promise<void> {
  const kept = messages.filter(({ id }, place) => place >= messages.length - MAX_MESSAGES || isTempId(id));
  await keyValue.set(messagesKey(waId), JSON.stringify(kept));
  await makeRoomFor(waId);
}

/** The list of chats as it was last written. */
let lastSavedChats = '';

/** Caches chats on the phone, so that they open at once and without a connection. These functions never reject. */
export const inboxStorage = {
  /** An empty list is ignored, because it may come from a temporary error in the back office. */
  async saveChatsCache(chats: Chat[]): Promise<void> {
    if (!chats.length) return;
    const text = JSON.stringify(chats.slice(0, MAX_CHATS));
    await runExclusive(async () => {
      // Every poll saves the list, and most of the time it has not changed.
      if (text === lastSavedChats) return;
      await keyValue.set(CHATS_KEY, text);
      lastSavedChats = text;
    }).catch(warnOf('saveChatsCache'));
  },

  getChatsCache: (): Promise<Chat[]> => runExclusive(() => storedList<Chat>(CHATS_KEY)),

  async saveMessagesCache(waId: string, messages: ChatMessage[]): Promise<void> {
    if (waId) await runExclusive(() => keepMessages(waId, messages)).catch(warnOf('saveMessagesCache'));
  },

  /** Changes the cached messages of a chat, also when it is no longer open. */
  async changeMessagesCache(waId: string, alter: (messages: ChatMessage[]) => ChatMessage[]): Promise<void> {
    if (!waId) return;
    await runExclusive(async () => keepMessages(waId, alter(await storedList(messagesKey(waId))))).catch(
      warnOf('changeMessagesCache'),
    );
  },

  getMessagesCache: async (waId: string): Promise<ChatMessage[]> =>
    waId ? runExclusive(() => storedList<ChatMessage>(messagesKey(waId))) : [],

  async saveContactCache(waId: string, details: ChatContactDetails): Promise<void> {
    if (!waId) return;
    await runExclusive(async () => {
      await keyValue.set(contactKey(waId), JSON.stringify(details));
      await makeRoomFor(waId);
    }).catch(warnOf('saveContactCache'));
  },

  getContactCache: async (waId: string): Promise<ChatContactDetails | null> =>
    waId ? await runExclusive(() => readStoredValue<ChatContactDetails>(contactKey(waId))) : null,
};

/** Removes the cached chats when the user signs out. */
async function clearCachedChats(): Promise<void> {
  lastSavedChats = '';
  await keyValue.remove(CHATS_KEY);
  for (const waId of await cachedChatIds.read()) await removeCachedChat(waId);
}
onSignedOut.add(() => void runExclusive(clearCachedChats).catch(warnOf('forgetChats')));
