import type { Context, Hono } from 'hono';
import type { Env } from '../server.ts';
import type { Point } from '../town.ts';
import { townPicture, townTile } from '../townMap.ts';

const drawn = (c: Context, picture: string): Response =>
  c.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' });

const pointOf = (text: string): Point => {
  const [lat = 0, lng = 0] = text.split(',').map(Number);
  return { lat, lng };
};

/** Parses markers such as "color:0x059669|label:P|18.5,73.8" into their look and their points. */
function readMarks(text: string) {
  const parts = text.split('|');
  const say = (name: string): string =>
    parts.find((part) => part.startsWith(`${name}:`))?.slice(name.length + 1) ?? '';
  return {
    color: say('color').replace('0x', '#'),
    label: say('label').replace(/\W/g, ''),
    points: parts.filter((part) => /^[\d.-]+,[\d.-]+$/.test(part)).map(pointOf),
  };
}

/** Serves map tiles and static maps, under the paths that map services commonly use. */
export function serveMaps(app: Hono<Env>): void {
  app.get('/map/:z/:x/:y', (c) => {
    const [z = 0, x = 0, y = 0] = ['z', 'x', 'y'].map((name) => parseInt(c.req.param(name) ?? '', 10));
    return drawn(c, townTile(z, x, y));
  });
  app.get('/maps/api/staticmap', (c) => {
    const { size = '', path = '', center, zoom } = c.req.query();
    const [width = 640, height = 280] = size.split('x').map(Number);
    const marks = (c.req.queries('markers') ?? [])
      .map(readMarks)
      .flatMap(({ points, ...look }) => points.map((point) => ({ ...look, ...point })));
    const picture = townPicture([width, height], {
      marks,
      line: readMarks(path).points,
      centre: center ? pointOf(center) : undefined,
      zoom: zoom ? Number(zoom) : undefined,
    });
    return drawn(c, picture);
  });
}
