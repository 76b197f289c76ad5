import { Linking } from 'react-native';

/** What lies outside the app: other apps, the system's settings, and links that open this one. */
export const links = {
  open: async (url: string): Promise<void> => {
    await Linking.openURL(url);
  },
  canOpen: (url: string): Promise<boolean> => Linking.canOpenURL(url),
  openAppSettings: (): Promise<void> => Linking.openSettings(),
};
