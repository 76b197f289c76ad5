import { createServer } from 'node:net';
import type { Hono } from 'hono';
import type { Env } from './server.ts';
import type { Shop } from './shop.ts';

/** Where the demo shop's receipt printer stands in its network, as far as a browser can tell. */
export const RECEIPT_PRINTER = '192.168.1.87';

/** The printer's commands stand between signs that are no letters: for size, weight and place, and the knife. */
const LOOKS = /[^ -~\n](@|[aE!][^ -~\n])/g;
const CUT = /[^ -~\n]VB[^ -~\n]/;

/** The paper that comes out, as text. */
function print(shop: Shop, bytes: Uint8Array): string[] {
  const texts = Buffer.from(bytes).toString('latin1').replace(LOOKS, '').split(CUT);
  const slips = texts.filter((text) => text.trim());
  shop.slips.push(...slips);
  return slips;
}

/** Prints whatever comes in over a connection of its own, as receipt printers do. Answers its port. */
export const openReceiptPrinter = (
  shop: () => Shop,
  port = 0,
): Promise<{ port: number; close: () => void }> =>
  new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      const parts: Buffer[] = [];
      socket.on('data', (part) => parts.push(part));
      socket.on('error', () => {});
      socket.on('close', () => print(shop(), Buffer.concat(parts)));
    });
    server.on('error', reject);
    server.listen(port, '127.0.0.1', () => {
      resolve({ port: (server.address() as { port: number }).port, close: () => server.close() });
    });
  });

/** Browsers open no such connections, so the same printer has a door for them. */
export function receiptPrinterDoor(app: Hono<Env>, shop: () => Shop): void {
  app.all(`/demo/printers/${RECEIPT_PRINTER}/9100`, async (c) => {
    return c.json({ slips: print(shop(), new Uint8Array(await c.req.arrayBuffer())) });
  });
}
