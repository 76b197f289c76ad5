import { Share } from 'react-native';

/** The system's share sheet with a text. */
export const share = {
  text: async (message: string, title?: string): Promise<void> => {
    await Share.share({ message, title });
  },
};
