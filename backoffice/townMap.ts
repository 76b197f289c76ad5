import { PLACES, type Point, SHOP_PLACE } from './town.ts';

/** Two rivers, which join in the town. */
const RIVERS: [lat: number, lng: number][][] = [
  [
    [18.42, 73.75],
    [18.468, 73.79],
    [18.494, 73.83],
    [18.511, 73.843],
    [18.5295, 73.857],
  ],
  [
    [18.6, 73.74],
    [18.572, 73.79],
    [18.5545, 73.829],
    [18.5295, 73.857],
    [18.5405, 73.884],
    [18.538, 73.921],
    [18.552, 73.99],
  ],
];

/** The distance between parallel streets in degrees, and the zoom level from which they are drawn. */
const LANES = [
  { gap: 0.012, from: 11, width: 3 },
  { gap: 0.002, from: 15, width: 5 },
];

type Dot = [x: number, y: number];

/** Converts coordinates to pixels on a tile of the usual web map. */
function dotOn(z: number, x: number, y: number): (point: Point) => Dot {
  const world = 256 * 2 ** z;
  return ({ lat, lng }) => {
    const north = Math.asinh(Math.tan((lat * Math.PI) / 180));
    return [((lng + 180) / 360) * world - x * 256, ((1 - north / Math.PI) / 2) * world - y * 256];
  };
}

const path = (dots: Dot[]): string =>
  `M${dots.map((dot) => dot.map((at) => at.toFixed(1)).join(' ')).join('L')}`;

const stroke = (d: string, color: string, width: number): string =>
  `<path d="${d}" stroke="${color}" stroke-width="${width}" fill="none" stroke-linecap="round" stroke-linejoin="round"/>`;

/** The streets on a tile, which form a grid. */
function lanes(z: number, x: number, y: number): string {
  const lngOf = (column: number): number => (column / 2 ** z) * 360 - 180;
  const latOf = (row: number): number =>
    (Math.atan(Math.sinh(Math.PI * (1 - (2 * row) / 2 ** z))) * 180) / Math.PI;
  const dot = dotOn(z, x, y);
  const steps = (from: number, to: number, gap: number): number[] =>
    Array.from(
      { length: Math.floor(to / gap) - Math.ceil(from / gap) + 1 },
      (_, nth) => (Math.ceil(from / gap) + nth) * gap,
    );
  return LANES.filter(({ from }) => z >= from)
    .flatMap(({ gap, width }) => [
      ...steps(lngOf(x), lngOf(x + 1), gap).map((lng) => {
        const [at] = dot({ lat: 0, lng });
        return stroke(`M${at.toFixed(1)} -9V265`, '#ffffff', width);
      }),
      ...steps(latOf(y + 1), latOf(y), gap).map((lat) => {
        const [, at] = dot({ lat, lng: 0 });
        return stroke(`M-9 ${at.toFixed(1)}H265`, '#ffffff', width);
      }),
    ])
    .join('');
}

const TILE = 256;

/** Draws a tile of the town's map. */
export function townTile(z: number, x: number, y: number): string {
  const dot = dotOn(z, x, y);
  const rivers = RIVERS.map((bends) =>
    stroke(path(bends.map(([lat, lng]) => dot({ lat, lng }))), '#b5d6ea', 2 ** Math.max(0, z - 11) + 3),
  );
  const roads = PLACES.map((place) => {
    const corner = { lat: SHOP_PLACE.lat, lng: place.lng };
    return stroke(path([dot(SHOP_PLACE), dot(corner), dot(place)]), '#fbd98a', Math.max(2, z - 9));
  });
  const names = PLACES.map((place) => {
    const [left, top] = dot(place);
    return `<text x="${left.toFixed(1)}" y="${(top + 18).toFixed(1)}">${place.name}</text>`;
  });
  const label =
    'font-family="sans-serif" font-size="11" fill="#4b5563" stroke="#ffffff" stroke-width="3" paint-order="stroke" text-anchor="middle"';
  return `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><path d="M0 0h256v256H0z" fill="#eceee6"/>${lanes(z, x, y)}${rivers.join('')}${roads.join('')}${z >= 12 ? `<g ${label}>${names.join('')}</g>` : ''}</svg>`;
}

export type MapMark = Point & { label: string; color: string };

/** Draws a part of the town with markers and a route. Without a centre, the picture shows all of them. */
export function townPicture(
  [width, height]: [number, number],
  { marks, line, centre, zoom }: { marks: MapMark[]; line: Point[]; centre?: Point; zoom?: number },
): string {
  const points = centre ? [centre] : [...marks, ...line];
  const spread = (z: number) => {
    const dots = points.map(dotOn(z, 0, 0));
    const [xs, ys] = [dots.map(([x]) => x), dots.map(([, y]) => y)];
    return { left: Math.min(...xs), right: Math.max(...xs), top: Math.min(...ys), bottom: Math.max(...ys) };
  };
  const fits = (z: number): boolean => {
    const { left, right, top, bottom } = spread(z);
    return right - left < width - 60 && bottom - top < height - 60;
  };
  const z = zoom ?? [16, 15, 14, 13, 12, 11, 10, 9].find(fits) ?? 8;
  const { left, right, top, bottom } = spread(z);
  const [x, y] = [(left + right - width) / 2, (top + bottom - height) / 2];
  const tiles = Array.from({ length: Math.ceil(width / TILE) + 1 }, (_, column) =>
    Array.from({ length: Math.ceil(height / TILE) + 1 }, (__, row) => {
      const [at, down] = [Math.floor(x / TILE) + column, Math.floor(y / TILE) + row];
      return `<g transform="translate(${at * TILE - x} ${down * TILE - y})">${townTile(z, at, down)}</g>`;
    }).join(''),
  );
  const place = dotOn(z, x / TILE, y / TILE);
  const pins = marks.map(({ label, color, ...point }) => {
    const [across, along] = place(point);
    return `<circle cx="${across}" cy="${along}" r="11" fill="${color}" stroke="#fff" stroke-width="2"/><text x="${across}" y="${along + 4}" fill="#fff" font-family="sans-serif" font-size="12" font-weight="bold" text-anchor="middle">${label}</text>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width * 2}" height="${height * 2}" viewBox="0 0 ${width} ${height}">${tiles.join('')}${line.length ? stroke(path(line.map(place)), '#2563EBCC', 4) : ''}${pins.join('')}</svg>`;
}
