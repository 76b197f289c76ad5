import type * as Library from 'expo-sqlite/kv-store';
import { nativeLibrary, withNativeTimeout } from './nativeLibrary';

const SQLite = nativeLibrary<typeof Library>(['ExpoSQLite'], () => require('expo-sqlite/kv-store'));

/** Time-out, because a sale waits until it is stored. */
const TIMEOUT_MS = 10_000;

/**
 * Texts by key, stored on the phone. A missing key reads as null. Storage errors are thrown, so that they are not
 * taken for a missing value. A value may have several MB.
 */
export const keyValue = {
  get: async (key: string): Promise<string | null> =>
    withNativeTimeout(TIMEOUT_MS, SQLite.Storage.getItem(key)),
  set: async (key: string, value: string): Promise<void> =>
    withNativeTimeout(TIMEOUT_MS, SQLite.Storage.setItem(key, value)),
  remove: async (key: string): Promise<void> => {
    await withNativeTimeout(TIMEOUT_MS, SQLite.Storage.removeItem(key));
  },
};
