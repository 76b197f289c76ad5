import type Library from 'react-native-tcp-socket';
import { nativeLibrary } from './nativeLibrary';

const Tcp = nativeLibrary<typeof Library>(['TcpSockets'], () => require('react-native-tcp-socket'));

/** A printer reads on for a moment after the last byte has left the phone. */
const LINGER_MS = 400;

export const tcp = {
  /**
   * Sends bytes over a connection of their own, or none to find out whether somebody listens. Answers false
   * when nobody does, and throws when the bytes did not all leave the phone in time.
   */
  send: (host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean> =>
    new Promise((resolve, reject) => {
      let isOver = false;
      let isOpen = false;
      let isWritten = false;
      const socket = Tcp.createConnection({ host, port, connectTimeout: limitMs }, () => {
        isOpen = true;
        // Nobody waits for it any more.
        if (isOver) socket.destroy();
        else if (!bytes.length) end();
        else
          socket.write(bytes, undefined, (error) => {
            isWritten = !error;
            if (error) end(error);
            else setTimeout(end, LINGER_MS);
          });
      });
      const timer = setTimeout(() => end('Printer did not answer'), limitMs);
      function end(error?: Error | string): void {
        if (isOver) return;
        isOver = true;
        clearTimeout(timer);
        // One that has not come about ends by itself; ended from here it can close the app.
        if (isOpen) socket.destroy();
        if (error && isOpen) reject(error instanceof Error ? error : new Error(error));
        else resolve(isOpen);
      }
      socket.on('error', end);
      // A printer may hang up as soon as it has everything.
      socket.on('close', () => end(isWritten ? undefined : 'The printer hung up'));
    }),
};
