import { num } from '../../foundation/texts/numbers';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { optionalList, type Row } from '../../foundation/records/rows';
import { jsonRequest } from '../../foundation/requests/transport';

export type RoadRoute = { points: GeoPosition[]; metres: number; seconds: number };

/** The most stops between start and end that the map service takes. */
const MAX_STOPS_BETWEEN = 8;

const pairOf = ({ lat, lng }: GeoPosition): string => `${lat.toFixed(6)},${lng.toFixed(6)}`;

/**
 * Reads the route by road, with its length and duration; null if that fails. If there are too many stops, it leaves
 * out those before the last one.
 */
export async function fetchRoadRoute(from: GeoPosition, stops: GeoPosition[]): Promise<RoadRoute | null> {
  const last = stops.at(-1);
  if (!last) return null;
  const between = stops.slice(0, -1).slice(0, MAX_STOPS_BETWEEN).map(pairOf);
  const query = new URLSearchParams({
    origin: pairOf(from),
    destination: pairOf(last),
    ...(between.length && { waypoints: between.join('|') }),
  });
  try {
    const { data } = await jsonRequest<Row>(`/orders/route?${query}`, { ignoresNetStatus: true });
    if (!Array.isArray(data?.points)) return null;
    const points = optionalList(data, 'points').map(({ latitude, longitude }) => ({
      lat: num(latitude),
      lng: num(longitude),
    }));
    return { points, metres: num(data.distance_m), seconds: num(data.duration_s) };
  } catch {
    return null;
  }
}
