import { answerWithin } from './nativeLibrary';
import { nativeModules } from './nativeModules';

/** The phone itself ends what takes too long. Some never say so. */
const GRACE_MS = 2000;

export const tcp = {
  /**
   * Sends bytes over a connection of their own within the shop's network, or none to find out whether somebody
   * listens. Answers false when nobody does, and throws when not all bytes were taken in time, as without paper.
   */
  async send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean> {
    const { wifiSocket } = nativeModules;
    if (!wifiSocket) throw new Error('This version of the app reaches no receipt printer.');
    return answerWithin(limitMs + GRACE_MS, wifiSocket.send(host, port, bytes, limitMs));
  },
};
