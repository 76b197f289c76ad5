import type { GeoPosition } from '../foundation/links/outsideLinks';
import { kmBetween } from '../foundation/links/position';
import { hasPin } from '../places/orderPlace';

/** A stop whose coordinates may be missing. */
type Stop = Partial<Record<keyof GeoPosition, number | null>>;

/**
 * The length of a run in a straight line from stop to stop, without the way back. Stops without a pin are
 * left out.
 */
export function routeKm(pickup: GeoPosition, stops: readonly Stop[]): number {
  const way = [pickup, ...stops.filter(hasPin)];
  return way.slice(1).reduce((sum, stop, nth) => sum + kmBetween(way[nth]!, stop), 0);
}

/** Sorts the stops by always going on to the nearest one that is left. */
function nearestFirst<Pinned extends GeoPosition>(pickup: GeoPosition, stops: Pinned[]): Pinned[] {
  const left = [...stops];
  const route: Pinned[] = [];
  let here = pickup;
  while (left.length) {
    const ways = left.map((stop) => kmBetween(here, stop));
    const [next] = left.splice(ways.indexOf(Math.min(...ways)), 1);
    route.push(next!);
    here = next!;
  }
  return route;
}

/** Gains below a metre are only rounding errors, and are ignored. */
const MIN_GAIN_KM = 0.001;

/** Sorts the stops into a short route. Those without a pin come last. */
export function bestOrder<Any extends Stop>(pickup: GeoPosition, stops: readonly Any[]): Any[] {
  const pinned = stops.filter(hasPin);
  const route = nearestFirst(pickup, pinned);
  // Improve the route (2-opt): reverse any part of it if that makes the whole shorter.
  let isShorter = true;
  while (isShorter) {
    isShorter = false;
    for (let from = 0; from < route.length - 1; from++)
      for (let to = from + 1; to < route.length; to++) {
        const [before, first, last, after] = [
          route[from - 1] ?? pickup,
          route[from]!,
          route[to]!,
          route[to + 1],
        ];
        const now = kmBetween(before, first) + (after ? kmBetween(last, after) : 0);
        const turned = kmBetween(before, last) + (after ? kmBetween(first, after) : 0);
        if (turned >= now - MIN_GAIN_KM) continue;
        route.splice(from, to - from + 1, ...route.slice(from, to + 1).toReversed());
        isShorter = true;
      }
  }
  return [...route, ...stops.filter((stop) => !hasPin(stop))];
}
