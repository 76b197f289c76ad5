import type * as Library from 'expo-clipboard';
import { nativeLibrary } from './nativeLibrary';

const Clipboard = nativeLibrary<typeof Library>(['ExpoClipboard'], () => require('expo-clipboard'));

export const clipboard = {
  copy: async (text: string): Promise<void> => {
    await Clipboard.setStringAsync(text);
  },
  paste: (): Promise<string> => Clipboard.getStringAsync(),
};
