export type Place = { lat: number; lng: number };

/** A rectangle of the map in degrees. */
export type MapBounds = { south: number; west: number; north: number; east: number };

/** How much of the map other views cover at each edge, in points. */
export type MapInsets = { top: number; right: number; bottom: number; left: number };

/** A square of `span` degrees with the place in its middle. */
export const boundsAround = ({ lat, lng }: Place, span: number): MapBounds => ({
  south: lat - span / 2,
  west: lng - span / 2,
  north: lat + span / 2,
  east: lng + span / 2,
});

/** In degrees. Without a minimum, a single place would be shown at the highest zoom. */
const LEAST_SPAN = 0.006;

/** The smallest rectangle around all the places, with a square of `span` degrees around each. */
export function boundsOfPlaces(places: Place[], span = LEAST_SPAN): MapBounds {
  const sights = places.map((place) => boundsAround(place, span));
  return {
    south: Math.min(...sights.map(({ south }) => south)),
    west: Math.min(...sights.map(({ west }) => west)),
    north: Math.max(...sights.map(({ north }) => north)),
    east: Math.max(...sights.map(({ east }) => east)),
  };
}

/**
 * Limits the covered edges to 80 % of the map. On a small map they might otherwise cover all of it, and showing
 * places on it would fail.
 */
export function limitInsets(
  edges: MapInsets,
  { width, height }: { width: number; height: number },
): MapInsets {
  const scaleX = Math.min(1, (width * 0.8) / (edges.left + edges.right || 1));
  const scaleY = Math.min(1, (height * 0.8) / (edges.top + edges.bottom || 1));
  return {
    top: edges.top * scaleY,
    right: edges.right * scaleX,
    bottom: edges.bottom * scaleY,
    left: edges.left * scaleX,
  };
}

/**
 * Where a map has come to rest. After a move to a place its centre is a fraction of a point off, so the exact
 * place is returned instead. `height` is the map's height in degrees.
 */
export function snapToTarget(centre: Place, sentTo: Place, height: number): Place {
  const tolerance = height / 300;
  const isThere =
    Math.abs(centre.lat - sentTo.lat) < tolerance && Math.abs(centre.lng - sentTo.lng) < tolerance;
  return isThere ? sentTo : centre;
}
