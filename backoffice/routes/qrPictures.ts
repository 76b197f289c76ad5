import type { Hono } from 'hono';
import { toBuffer } from 'qrcode';
import type { Env } from '../server.ts';

/** Draws a QR code of any text, under the path of the public service that does this. */
export function serveQrPictures(app: Hono<Env>): void {
  app.get('/v1/create-qr-code/', async (c) => {
    const { data = '', size = '', margin } = c.req.query();
    const picture = await toBuffer(data, { width: parseInt(size, 10), margin: Number(margin) });
    return c.body(new Uint8Array(picture), 200, { 'Content-Type': 'image/png' });
  });
}
