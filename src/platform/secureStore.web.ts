const memory = new Map<string, string>();
const storage = globalThis.localStorage as Storage | undefined;

/** Not encrypted in a browser, which is fine for the demo shop. */
export const secureStore = {
  get: async (key: string): Promise<string | null> =>
    storage ? storage.getItem(key) : (memory.get(key) ?? null),
  set: async (key: string, value: string): Promise<void> => {
    if (storage) storage.setItem(key, value);
    else memory.set(key, value);
  },
  remove: async (key: string): Promise<void> => {
    if (storage) storage.removeItem(key);
    else memory.delete(key);
  },
};
