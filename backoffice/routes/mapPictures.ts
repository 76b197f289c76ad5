import type { Hono } from 'hono';
import type { Env } from '../server.ts';
import { townTile } from '../townMap.ts';

/** Draws the squares of a map, by the path that map services share. */
export function mapPictures(app: Hono<Env>): void {
  app.get('/map/:z/:x/:y', (c) => {
    const [z = 0, x = 0, y = 0] = ['z', 'x', 'y'].map((name) => parseInt(c.req.param(name) ?? '', 10));
    return c.body(townTile(z, x, y), 200, {
      'Content-Type': 'image/svg+xml',
      'Cache-Control': 'max-age=86400',
    });
  });
}
