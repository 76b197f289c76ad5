import { Linking } from 'react-native';

/** What lies outside the app: other apps and the system's settings. */
export const links = {
  open: async (url: string): Promise<void> => {
    await Linking.openURL(url);
  },
  canOpen: (url: string): Promise<boolean> => Linking.canOpenURL(url),
  openAppSettings: (): Promise<void> => Linking.openSettings(),
};
