import { createServer } from 'node:net';
import type { Hono } from 'hono';
import { openScriptPage } from './packs/scriptPage.ts';
import type { Env } from './server.ts';
import type { Shop } from './shop.ts';

/** The network address under which browsers find the demo shop's receipt printer. */
export const RECEIPT_PRINTER = '192.168.1.87';

/** The width of 80 mm paper, and the size of a letter and a line in the printer's own font, in dots. */
const WIDTH = 576;
const LETTER = 12;
const LINE = 30;

/** Matches a command, which begins with a control character, or a line break or a piece of text. */
const COMMANDS =
  /[^ -~\n](?:@|!(?<size>[^])|E(?<bold>[^])|a(?<place>[^])|v0[^](?<wide>[^])[^](?<high>[^])[^]|(?<cut>VB[^]))|\n|[ -~]+/g;

type Paper = { text: string; picture: string; widthMm: number; heightMm: number; copies: 1 };

/** Draws a bitmap as an SVG path: eight dots to a byte, and a 1 is black. */
function dotsAt(top: number, dots: string, bytesWide: number): string {
  let path = '';
  for (let at = 0; at < dots.length * 8; at++)
    if ((dots.charCodeAt(at >> 3) >> (7 - (at & 7))) & 1)
      path += `M${at % (bytesWide * 8)} ${top + Math.floor(at / (bytesWide * 8))}h1v1h-1z`;
  return `<path d="${path}"/>`;
}

/** Parses a print job into slips. For a line that was sent as a picture, `text` only has a placeholder. */
function parseSlips(bytes: Uint8Array): Paper[] {
  const job = Buffer.from(bytes).toString('latin1');
  const slips: Paper[] = [];
  let [text, drawn, y, lineHeight] = ['', '', LINE, LINE];
  const look = { size: 1, bold: false, isMiddle: false };
  const end = (): void => {
    const height = y + LINE;
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-32 0 640 ${height}" font-family="monospace"><path fill="#fff" d="M-32 0h640v${height}h-640z"/>${drawn}</svg>`;
    if (text.trim()) slips.push({ text, picture, widthMm: 80, heightMm: height / 8, copies: 1 });
    [text, drawn, y] = ['', '', LINE];
  };
  const commands = new RegExp(COMMANDS);
  for (let found = commands.exec(job); found; found = commands.exec(job)) {
    const [all, size, bold, place, wide, high, cut] = found;
    if (size) look.size = size === '\0' ? 1 : 2;
    else if (bold) look.bold = bold !== '\0';
    // The printer ignores a change of alignment within a line.
    else if (place && /(^|\n)$/.test(text)) look.isMiddle = place !== '\0';
    else if (cut) end();
    else if (wide && high) {
      const [across, down] = [wide.charCodeAt(0), high.charCodeAt(0)];
      const dots = job.slice(commands.lastIndex, (commands.lastIndex += across * down));
      drawn += dotsAt(y, dots, across);
      y += down;
      text += '▓\n';
    } else if (all === '\n') {
      y += lineHeight;
      lineHeight = LINE;
      text += all;
    } else if (/^[ -~]/.test(all)) {
      lineHeight = LINE * look.size;
      const width = all.length * LETTER * look.size;
      const x = look.isMiddle ? (WIDTH - width) / 2 : 0;
      const words = all.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/ /g, '\u00a0');
      drawn += `<text x="${x}" y="${y + lineHeight * 0.75}" font-size="${20 * look.size}" font-weight="${look.bold ? 700 : 400}" textLength="${width}">${words}</text>`;
      text += all;
    }
  }
  end();
  return slips;
}

/** Prints a job, and shows the paper in all connected browsers. */
function printJob(shop: Shop, bytes: Uint8Array): void {
  for (const paper of parseSlips(bytes)) {
    shop.slips.push(paper.text);
    for (const tell of shop.pushes.streams.values()) tell({ paper });
  }
}

/** Prints the slips that wait in the queue, as the shop's computer does before a phone takes over. */
export async function printQueuedSlips(shop: Shop): Promise<void> {
  for (const [key, { type, claim, data }] of shop.printQueue) {
    if (type !== 'slip' || claim) continue;
    shop.printQueue.delete(key);
    const run = openScriptPage();
    run(shop.printPacks['slip-pack.js']!.text);
    const job = (await run(`KVRSlip.escpos(${JSON.stringify(data)})`)) as string;
    printJob(shop, Buffer.from(job, 'base64'));
  }
}

/** Prints everything that is sent to a port of its own, as receipt printers do. Returns the port. */
export const startReceiptPrinter = (
  shop: () => Shop,
  port = 0,
): Promise<{ port: number; close: () => void }> =>
  new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      const parts: Buffer[] = [];
      socket.on('data', (part) => parts.push(part));
      socket.on('error', () => {});
      socket.on('close', () => printJob(shop(), Buffer.concat(parts)));
    });
    server.on('error', reject);
    server.listen(port, '127.0.0.1', () => {
      resolve({ port: (server.address() as { port: number }).port, close: () => server.close() });
    });
  });

/** Receives print jobs from browsers, which cannot connect to the printer's port. */
export function serveReceiptPrinter(app: Hono<Env>, shop: () => Shop): void {
  app.all(`/demo/printers/${RECEIPT_PRINTER}/9100`, async (c) => {
    printJob(shop(), new Uint8Array(await c.req.arrayBuffer()));
    return c.json({ success: true });
  });
}
