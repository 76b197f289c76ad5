import Storage from 'expo-sqlite/kv-store';

/**
 * Texts by key, kept on the phone. An absent key reads as null; a storage that cannot be read or
 * written throws, so that nobody takes a fault for an empty value. One value may be several MB.
 */
export const keyValue = {
  get: (key: string): Promise<string | null> => Storage.getItem(key),
  set: (key: string, value: string): Promise<void> => Storage.setItem(key, value),
  remove: async (key: string): Promise<void> => {
    await Storage.removeItem(key);
  },
};
