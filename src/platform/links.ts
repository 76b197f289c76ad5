import { Linking } from 'react-native';
import { keyValue } from './keyValue';

/** The link of the last opened window, or an empty text if it was opened without one. */
let lastWindowLink: string | null = null;

const LAST_LINK = 'kvr_last_link';

/**
 * Whether the link differs from that of the last start. When Android restores an app that it had killed, it
 * passes the old link again.
 */
async function isNewLink(link: string): Promise<boolean> {
  const last = await keyValue.get(LAST_LINK).catch(() => null);
  if (link !== (last ?? '')) await keyValue.set(LAST_LINK, link).catch(() => {});
  return link !== last;
}

/** Opens other apps and the system's settings, and receives links to this app. */
export const links = {
  open: async (url: string): Promise<void> => {
    await Linking.openURL(url);
  },
  canOpen: (url: string): Promise<boolean> => Linking.canOpenURL(url),

  /**
   * Returns the link that opened the app's window, but only once, although the phone reports it each time. Android can
   * open a window with another link while JavaScript keeps running.
   */
  async takeInitialLink(): Promise<string | null> {
    const link = (await Linking.getInitialURL()) ?? '';
    if (link === lastWindowLink) return null;
    lastWindowLink = link;
    return (await isNewLink(link)) && link ? link : null;
  },

  /** Calls `hear` with each link that is opened while the app runs. */
  listen(hear: (url: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => hear(url));
    return () => subscription.remove();
  },

  openAppSettings: (): Promise<void> => Linking.openSettings(),
};
