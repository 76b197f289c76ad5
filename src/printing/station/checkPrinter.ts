import { tcp } from '../../platform/tcp';

const PATIENCE_MS = 3000;

/** Whether a printer accepts connections at this address. */
export const checkPrinter = (host: string, port: number): Promise<boolean> =>
  tcp.send(host, port, new Uint8Array(), PATIENCE_MS).catch(() => false);
