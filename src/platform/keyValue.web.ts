/*
 * Stores texts by key. Each method picks the store by `hasIndexedDb`, so a value is read from
 * where it was written.
 */
import { browserStore, hasIndexedDb, resultOfRequest } from './browserStore';

/**
 * Lost when the page is reloaded.
 */
const memory = new Map<string, string>();
const inStore = browserStore('kvr-key-value');

/** Uses IndexedDB in browsers, and the memory in tests. */
export const keyValue = {
  async get(key: string): Promise<string | null> {
    if (!hasIndexedDb) return memory.get(key) ?? null;
    const value = await inStore('readonly', (store) => resultOfRequest(store.get(key) as IDBRequest<string>));
    // IndexedDB gives undefined for a missing key. An empty text stays as it is.
    return value ?? null;
  },
  async set(key: string, value: string): Promise<void> {
    if (!hasIndexedDb) memory.set(key, value);
    else await inStore('readwrite', (store) => resultOfRequest(store.put(value, key)));
  },
  async remove(key: string): Promise<void> {
    if (!hasIndexedDb) memory.delete(key);
    else await inStore('readwrite', (store) => resultOfRequest(store.delete(key)));
  },
};
