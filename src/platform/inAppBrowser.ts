import type * as Library from 'expo-web-browser';
import { nativeLibrary } from './nativeLibrary';

const Browser = nativeLibrary<typeof Library>(['ExpoWebBrowser'], () => require('expo-web-browser'));

/** Opens a web address over the app, from which the phone's back button leads back. Fails without a browser. */
export async function openInAppBrowser(url: string, toolbarColor: string): Promise<void> {
  await Browser.openBrowserAsync(url, { toolbarColor });
}
