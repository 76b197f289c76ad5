import type { Position } from '../foundation/links/outsideLinks';
import { kmBetween } from '../foundation/links/position';
import { hasPin } from '../places/orderPlace';

/** Somewhere to go, or not known yet. */
type Stop = Partial<Record<keyof Position, number | null>>;

/** How far the run goes from its pickup through the stops that have a pin. Nobody drives back. */
export function routeKm(pickup: Position, stops: readonly Stop[]): number {
  const way = [pickup, ...stops.filter(hasPin)];
  return way.slice(1).reduce((sum, stop, nth) => sum + kmBetween(way[nth]!, stop), 0);
}

/** Each time the nearest stop that is left; of equally near ones the first. */
function nearestFirst<Pinned extends Position>(pickup: Position, stops: Pinned[]): Pinned[] {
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

/** A metre: what is gained by less is only how numbers are rounded. */
const GAIN_KM = 0.001;

/** A short order to drive the stops in, those without a pin at the end. */
export function bestOrder<Any extends Stop>(pickup: Position, stops: readonly Any[]): Any[] {
  const pinned = stops.filter(hasPin);
  const route = nearestFirst(pickup, pinned);
  // Wherever the way crosses itself, driving the part between the other way round is shorter.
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
        if (turned >= now - GAIN_KM) continue;
        route.splice(from, to - from + 1, ...route.slice(from, to + 1).toReversed());
        isShorter = true;
      }
  }
  return [...route, ...stops.filter((stop) => !hasPin(stop))];
}
