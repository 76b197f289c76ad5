import { tcp } from '../../platform/tcp';

const TIMEOUT_MS = 3000;

/** Whether a printer accepts connections at this address. */
export const checkPrinter = (host: string, port: number): Promise<boolean> =>
  tcp.send(host, port, new Uint8Array(), TIMEOUT_MS).catch(() => false);
