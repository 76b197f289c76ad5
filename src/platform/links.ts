import { Linking } from 'react-native';
import { updates } from './updates';

let isTaken = false;

/** What lies outside the app: other apps and the system's settings. */
export const links = {
  open: async (url: string): Promise<void> => {
    await Linking.openURL(url);
  },
  canOpen: (url: string): Promise<boolean> => Linking.canOpenURL(url),

  /** The link that opened the app, for whoever asks first: the phone itself would tell it again and again. */
  async starting(): Promise<string | null> {
    if (isTaken || updates.hasRestarted()) return null;
    isTaken = true;
    return (await Linking.getInitialURL()) ?? null;
  },

  /** Hears of each link that is followed into the running app. */
  listen(hear: (url: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => hear(url));
    return () => subscription.remove();
  },

  openAppSettings: (): Promise<void> => Linking.openSettings(),
};
