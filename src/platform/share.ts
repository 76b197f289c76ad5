import type * as Library from 'expo-sharing';
import { Share } from 'react-native';
import { hasNativeModule, nativeLibrary } from './nativeLibrary';

const Sharing = nativeLibrary<typeof Library>(['ExpoSharing'], () => require('expo-sharing'));

/** Opens the system's share sheet with a text or a file. */
export const share = {
  text: async (message: string, title?: string): Promise<void> => {
    await Share.share({ message, title });
  },

  takesFiles: (): boolean => hasNativeModule('ExpoSharing'),

  /** Offers the apps that can open files of this type. */
  file: (uri: string, type?: string, title?: string): Promise<void> =>
    Sharing.shareAsync(uri, { mimeType: type, dialogTitle: title }),
};
