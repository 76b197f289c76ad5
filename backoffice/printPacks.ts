import { createHash, createPrivateKey, createPublicKey, type KeyObject, sign } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { Hono } from 'hono';
import { demoKey } from './demoKey.ts';
import type { Env } from './server.ts';
import type { Shop } from './shop.ts';

/** The header of an Ed25519 private key. Any 32 bytes after it make a valid key. */
const ED25519 = Buffer.from('302e020100300506032b657004220420', 'hex');
const privateKey = (): KeyObject =>
  createPrivateKey({ key: Buffer.concat([ED25519, demoKey]), format: 'der', type: 'pkcs8' });

/** The public key with which phones check the print packs, in hexadecimal digits. */
export const printPackKey = (): string =>
  Buffer.from(createPublicKey(privateKey()).export({ format: 'jwk' }).x!, 'base64url').toString('hex');

export type PrintPack = { version: string; text: string };

/** Reads a script. The path is relative, because all commands of the project run in its root folder. */
function readPack(file: string): PrintPack {
  const text = readFileSync(`backoffice/packs/${file}`, 'utf8');
  return { text, version: createHash('sha256').update(text).digest('hex').slice(0, 12) };
}

/** The scripts that draw labels and slips, by the names of their files. */
export const PRINT_PACKS: Record<string, PrintPack> = {
  'label-pack.js': readPack('labelPack.js'),
  'slip-pack.js': readPack('slipPack.js'),
};

/** Serves each script, and its signature file with the version and the signature over version and text. */
export function servePrintPacks(app: Hono<Env>, shop: () => Shop): void {
  app.get('/print/:file', (c) => {
    const file = c.req.param('file');
    const pack = shop().printPacks[file.replace(/\.sig$/, '.js')];
    if (!pack) return c.notFound();
    if (!file.endsWith('.sig')) return c.text(pack.text);
    const signature = sign(null, Buffer.from(`${pack.version}\n${pack.text}`), privateKey());
    return c.text(`${pack.version} ${signature.toString('hex')}`);
  });
}
