import { withNativeTimeout } from './nativeLibrary';
import { nativeModules } from './nativeModules';

/** How long to wait after the native call should have ended. On some phones it never ends. */
const GRACE_MS = 2000;

export const tcp = {
  /**
   * Connects to a device in the shop's network and sends the bytes, or none to test whether it is there. Returns
   * false when it cannot be reached, and throws when it did not accept all bytes in time, for example for lack of
   * paper.
   */
  async send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean> {
    const { wifiSocket } = nativeModules;
    if (!wifiSocket) throw new Error('This version of the app reaches no receipt printer.');
    return withNativeTimeout(limitMs + GRACE_MS, wifiSocket.send(host, port, bytes, limitMs));
  },
};
