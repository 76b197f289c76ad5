import type { Hono } from 'hono';
import { toBuffer } from 'qrcode';
import type { Env } from '../server.ts';

/** Draws QR pictures of any text, as the public services do whose paths these are. */
export function qrPictures(app: Hono<Env>): void {
  const picture = async (text: string, size: number, margin: number): Promise<Response> => {
    const png = await toBuffer(text, { width: Math.min(1000, size || 400), margin });
    return new Response(new Uint8Array(png), { headers: { 'Content-Type': 'image/png' } });
  };
  app.get('/v1/create-qr-code/', (c) =>
    picture(
      c.req.query('data') ?? '',
      parseInt(c.req.query('size') ?? '', 10),
      Number(c.req.query('margin')),
    ),
  );
  app.get('/qr', (c) =>
    picture(c.req.query('text') ?? '', Number(c.req.query('size')), Number(c.req.query('margin'))),
  );
}
