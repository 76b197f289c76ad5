import type * as Library from 'expo-sqlite/kv-store';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const SQLite = nativeLibrary<typeof Library>(['ExpoSQLite'], () => require('expo-sqlite/kv-store'));

/** A sale waits until it is stored. */
const PATIENCE_MS = 10_000;

/**
 * Texts by key, kept on the phone. An absent key reads as null; a storage that cannot be read or
 * written throws, so that nobody takes a fault for an empty value. One value may be several MB.
 */
export const keyValue = {
  get: async (key: string): Promise<string | null> => answerWithin(PATIENCE_MS, SQLite.Storage.getItem(key)),
  set: async (key: string, value: string): Promise<void> =>
    answerWithin(PATIENCE_MS, SQLite.Storage.setItem(key, value)),
  remove: async (key: string): Promise<void> => {
    await answerWithin(PATIENCE_MS, SQLite.Storage.removeItem(key));
  },
};
