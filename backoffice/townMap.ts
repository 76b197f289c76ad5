import { PLACES, type Point, SHOP_PLACE } from './town.ts';

/** The town's two rivers, which meet. */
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

/** Degrees between two lanes, and from which zoom on they are drawn. */
const LANES = [
  { gap: 0.012, from: 11, width: 3 },
  { gap: 0.002, from: 15, width: 5 },
];

type Dot = [x: number, y: number];

/** Where a point lies on a tile, in pixels of the usual web map. */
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

/** The lanes through a tile, which run north and east. */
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

/** One square of the town's map, as a browser's map asks for it. */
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
