import { connect } from 'node:net';
import { RECEIPT_PRINTER } from '../../../backoffice/receiptPrinter.ts';
import type { App } from '../app.ts';

/** Prints what arrives at a port of this machine. Without paper it can be reached, but jobs fail. */
export type ReceiptPrinter = { isOn: boolean; hasPaper: boolean; port: number };

/** Connections within the shop's network. Only its receipt printer can be reached. */
export const tcpModules = ({ device: { receiptPrinter, line } }: App) => ({
  WifiSocket: {
    async send(host: string, port: number, bytes: Uint8Array): Promise<boolean> {
      if (host !== RECEIPT_PRINTER || port !== 9100 || !receiptPrinter.isOn) return false;
      if (!receiptPrinter.hasPaper) throw new Error('Socket closed');
      await line.track(
        new Promise<void>((resolve, reject) => {
          const socket = connect(receiptPrinter.port, '127.0.0.1', () => socket.end(Buffer.from(bytes)));
          socket.on('close', () => resolve()).on('error', reject);
        }),
      );
      return true;
    },
  },
});
