import { Linking } from 'react-native';
import { keyValue } from './keyValue';

/** The link that the phone told last, of a window that was opened without one an empty text. */
let told: string | null = null;

const LAST_LINK = 'kvr_last_link';

/** Whether the app was not opened by this very link the last time: a phone that had ended it brings it back that way. */
async function isNew(link: string): Promise<boolean> {
  const last = await keyValue.get(LAST_LINK).catch(() => null);
  if (link !== (last ?? '')) await keyValue.set(LAST_LINK, link).catch(() => {});
  return link !== last;
}

/** What lies outside the app: other apps and the system's settings. */
export const links = {
  open: async (url: string): Promise<void> => {
    await Linking.openURL(url);
  },
  canOpen: (url: string): Promise<boolean> => Linking.canOpenURL(url),

  /**
   * The link that opened the window, for whoever asks first: the phone itself would tell it again and again.
   * Android can open another window while the script lives on.
   */
  async starting(): Promise<string | null> {
    const link = (await Linking.getInitialURL()) ?? '';
    if (link === told) return null;
    told = link;
    return (await isNew(link)) && link ? link : null;
  },

  /** Hears of each link that is followed into the running app. */
  listen(hear: (url: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => hear(url));
    return () => subscription.remove();
  },

  openAppSettings: (): Promise<void> => Linking.openSettings(),
};
