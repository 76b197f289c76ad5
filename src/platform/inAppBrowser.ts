import type * as Library from 'expo-web-browser';
import { nativeLibrary } from './nativeLibrary';

const Browser = nativeLibrary<typeof Library>(['ExpoWebBrowser'], () => require('expo-web-browser'));

/**
 * Opens a web page over the app; the phone's back button returns to the app. Fails on a phone without a browser.
 */
export async function openInAppBrowser(url: string, toolbarColor: string): Promise<void> {
  await Browser.openBrowserAsync(url, { toolbarColor });
}
