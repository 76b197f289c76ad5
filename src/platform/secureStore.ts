import type * as Library from 'expo-secure-store';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const SecureStore = nativeLibrary<typeof Library>(['ExpoSecureStore'], () => require('expo-secure-store'));

/** The first screen waits for the store. */
const PATIENCE_MS = 10_000;

/** Texts that only this app can read, guarded by the phone's own key. Throws when that key is lost. */
export const secureStore = {
  get: async (key: string): Promise<string | null> =>
    answerWithin(PATIENCE_MS, SecureStore.getItemAsync(key)),
  set: async (key: string, value: string): Promise<void> =>
    answerWithin(PATIENCE_MS, SecureStore.setItemAsync(key, value)),
  remove: async (key: string): Promise<void> => answerWithin(PATIENCE_MS, SecureStore.deleteItemAsync(key)),
};
