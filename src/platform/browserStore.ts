const STORE = 'values';

export const hasIndexedDb = typeof indexedDB !== 'undefined';

export const resultOfRequest = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

type RunTransaction = <T>(mode: IDBTransactionMode, act: (store: IDBObjectStore) => Promise<T>) => Promise<T>;

/**
 * A key-value store in IndexedDB, because localStorage is limited to 5 MB. Each call of the returned function is
 * one transaction.
 */
export function browserStore(name: string): RunTransaction {
  let database: Promise<IDBDatabase> | null = null;

  function open(): Promise<IDBDatabase> {
    if (!database) {
      const opening = indexedDB.open(name, 1);
      opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
      database = resultOfRequest(opening);
      database.catch(() => (database = null));
    }
    return database;
  }

  return async (mode, act) => {
    const transaction = (await open()).transaction(STORE, mode);
    const settled = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    const [result] = await Promise.all([act(transaction.objectStore(STORE)), settled]);
    return result;
  };
}
