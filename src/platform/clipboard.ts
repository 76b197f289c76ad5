import { setStringAsync } from 'expo-clipboard';

export const clipboard = {
  copy: async (text: string): Promise<void> => {
    await setStringAsync(text);
  },
};
