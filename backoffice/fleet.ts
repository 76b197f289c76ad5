import { FINISHED_STATUSES, RIDERS } from './orders.ts';
import type { Shop } from './shop.ts';
import { kilometresBetween, type Point, SHOP_PLACE } from './town.ts';

/** A rider's position, as the riders' app writes it to the realtime database. */
export type RiderLocation = Point & {
  bearing?: number;
  speed?: number;
  accuracy?: number;
  last_updated: number;
  is_online: number;
  rider_name?: string;
};

export type FleetEvent = { event: string; data: string };

export type Fleet = {
  /** The positions by rider id, as the database has them. */
  node: Record<string, { location: RiderLocation }>;
  /** When riders who are off duty were last seen. */
  seen: Record<string, number>;
  /** How far each rider has come on his round, in metres. */
  ridden: Record<string, number>;
  /** Who listens to the riders' positions, each with a function that closes the connection. */
  listeners: Map<(event: FleetEvent) => void, () => void>;
};

export const createFleet = (): Fleet => ({
  node: {},
  seen: { 22: Date.now() - 2 * 3_600_000 },
  ridden: {},
  listeners: new Map(),
});

export const listRiders = ({ fleet }: Shop): object[] =>
  RIDERS.map((rider) => ({ ...rider, last_location_ms: fleet.seen[rider.id] }));

/** Stores a rider's position, as his app sends it, and tells all listeners. */
export function report({ fleet }: Shop, riderId: number, fix: Partial<RiderLocation> & Point): void {
  const location: RiderLocation = { is_online: 1, last_updated: Date.now(), ...fix };
  fleet.node[riderId] = { location };
  const data = JSON.stringify({ path: `/${riderId}/location`, data: location });
  for (const tell of fleet.listeners.keys()) tell({ event: 'put', data });
}

/** The distance between parallel streets in degrees. The streets form a grid that runs north and east. */
const LANES = 0.002;
const laneAt = (degrees: number): number => Math.round(degrees / LANES) * LANES;

/** The route along the streets through all points. */
export const routeThroughStreets = (points: Point[]): Point[] =>
  points.flatMap((point, nth) => {
    const next = points[nth + 1];
    if (!next) return [point];
    const [lat, lng] = [laneAt(point.lat), laneAt(next.lng)];
    return [point, { lat, lng: point.lng }, { lat, lng }, { lat: next.lat, lng }];
  });

const metresBetween = (one: Point, other: Point): number => kilometresBetween(one, other) * 1000;

export const routeMetres = (way: Point[]): number =>
  way.slice(1).reduce((sum, point, nth) => sum + metresBetween(way[nth]!, point), 0);

function positionAlong(way: Point[], metres: number): Point & { bearing: number } {
  let left = metres;
  for (const [nth, to] of way.slice(1).entries()) {
    const from = way[nth]!;
    const length = metresBetween(from, to);
    if (left <= length && length) {
      const part = left / length;
      const [north, east] = [to.lat - from.lat, to.lng - from.lng];
      const bearing = (Math.atan2(east, north) * 180) / Math.PI;
      return { lat: from.lat + north * part, lng: from.lng + east * part, bearing: (bearing + 360) % 360 };
    }
    left -= length;
  }
  return { ...way[0]!, bearing: 0 };
}

const SPEED = 8;

/** Moves the riders on duty along a round trip past their customers. */
export function moveRiders(shop: Shop, seconds = 1, riders = RIDERS): void {
  const { ridden } = shop.fleet;
  for (const { id, name } of riders.filter((rider) => rider.is_online)) {
    const doors = shop.orders.flatMap(({ delivery_boy_id, status, lat, lng }) =>
      delivery_boy_id === id && !FINISHED_STATUSES.includes(status) && lat && lng ? [{ lat, lng }] : [],
    );
    const way = routeThroughStreets([SHOP_PLACE, ...doors, SHOP_PLACE]);
    ridden[id] = ((ridden[id] ?? 900) + SPEED * seconds) % (routeMetres(way) || 1);
    report(shop, id, { ...positionAlong(way, ridden[id]), speed: SPEED, accuracy: 12, rider_name: name });
  }
}
