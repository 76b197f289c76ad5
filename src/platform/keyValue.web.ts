import { answered, browserStore, inBrowser } from './browserStore';

const memory = new Map<string, string>();
const inStore = browserStore('kvr-key-value');

/** Uses IndexedDB in browsers, and the memory in tests. */
export const keyValue = {
  async get(key: string): Promise<string | null> {
    if (!inBrowser) return memory.get(key) ?? null;
    const value = await inStore('readonly', (store) => answered(store.get(key) as IDBRequest<string>));
    return value ?? null;
  },
  async set(key: string, value: string): Promise<void> {
    if (!inBrowser) memory.set(key, value);
    else await inStore('readwrite', (store) => answered(store.put(value, key)));
  },
  async remove(key: string): Promise<void> {
    if (!inBrowser) memory.delete(key);
    else await inStore('readwrite', (store) => answered(store.delete(key)));
  },
};
