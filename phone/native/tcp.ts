import { connect, Socket } from 'node:net';
import { RECEIPT_PRINTER } from '../../backoffice/receiptPrinter.ts';
import type { App } from '../app.ts';

/** It prints what comes in at a port of this machine. */
export type ReceiptPrinter = { isOn: boolean; port: number };

/** Connections as the library's Android side makes them. Only the shop's receipt printer can be reached. */
export function tcpModules({ device: { receiptPrinter, line }, errors, soon, tell }: App) {
  const sockets = new Map<number, Socket>();
  const socketOf = (id: number): Socket | undefined => {
    // On its own thread this ends the app.
    if (!sockets.has(id)) errors.push(`The app closed: No socket with id ${id}`);
    return sockets.get(id);
  };
  return {
    TcpSockets: {
      connect(id: number, host: string, port: number) {
        if (host !== RECEIPT_PRINTER || port !== 9100 || !receiptPrinter.isOn) {
          sockets.set(id, new Socket());
          soon(() => tell('error', { id, error: 'java.net.ConnectException: Connection refused' }));
          return;
        }
        const socket = connect(receiptPrinter.port, '127.0.0.1');
        sockets.set(id, socket);
        const isThere = new Promise<void>((resolve) => {
          socket.once('connect', resolve);
        });
        void line.track(isThere).then(() => tell('connect', { id, connection: {} }));
      },
      write(id: number, data: string, msgId: number) {
        const isWritten = new Promise<void>((resolve) => {
          socketOf(id)?.write(Buffer.from(data, 'base64'), () => resolve());
        });
        void line.track(isWritten).then(() => tell('written', { id, msgId }));
      },
      destroy(id: number) {
        const socket = socketOf(id);
        if (!socket) return;
        const isClosed = new Promise<void>((resolve) => {
          socket.once('close', () => resolve());
        });
        socket.end();
        void line.track(isClosed).then(() => tell('close', { id }));
      },
    },
  };
}
