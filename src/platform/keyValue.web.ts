const STORE = 'values';

/** IndexedDB where the browser has it, since localStorage ends at 5 MB; a plain map in tests. */
const memory = new Map<string, string>();
let database: Promise<IDBDatabase> | null = null;

function open(): Promise<IDBDatabase> {
  database ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('kvr-key-value', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => {
      database = null;
      reject(request.error);
    };
  });
  return database;
}

async function run<T>(mode: IDBTransactionMode, act: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const transaction = (await open()).transaction(STORE, mode);
  const request = act(transaction.objectStore(STORE));
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? request.error);
  });
}

const inBrowser = typeof indexedDB !== 'undefined';

export const keyValue = {
  async get(key: string): Promise<string | null> {
    if (!inBrowser) return memory.get(key) ?? null;
    return (await run<string | undefined>('readonly', (store) => store.get(key))) ?? null;
  },
  async set(key: string, value: string): Promise<void> {
    if (!inBrowser) memory.set(key, value);
    else await run('readwrite', (store) => store.put(value, key));
  },
  async remove(key: string): Promise<void> {
    if (!inBrowser) memory.delete(key);
    else await run('readwrite', (store) => store.delete(key));
  },
};
