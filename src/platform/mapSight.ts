export type Place = { lat: number; lng: number };

/** A part of the map, by its southern, western, northern and eastern edge. */
export type Sight = { south: number; west: number; north: number; east: number };

/** So many points at each edge of the map that something else lies over. */
export type Edges = { top: number; right: number; bottom: number; left: number };

/** A square of so many degrees each way around a place. */
export const sightAround = ({ lat, lng }: Place, span: number): Sight => ({
  south: lat - span / 2,
  west: lng - span / 2,
  north: lat + span / 2,
  east: lng + span / 2,
});

/** In degrees: a single place would be shown at the level of its paving stones. */
const LEAST_SPAN = 0.006;

/** What holds all the places, with so many degrees around each. */
export function sightOf(places: Place[], span = LEAST_SPAN): Sight {
  const sights = places.map((place) => sightAround(place, span));
  return {
    south: Math.min(...sights.map(({ south }) => south)),
    west: Math.min(...sights.map(({ west }) => west)),
    north: Math.max(...sights.map(({ north }) => north)),
    east: Math.max(...sights.map(({ east }) => east)),
  };
}

/** Maps fail when the edges leave nothing of them, as on a phone that lies on its side. */
export function edgesWithin(edges: Edges, { width, height }: { width: number; height: number }): Edges {
  const across = Math.min(1, (width * 0.8) / (edges.left + edges.right || 1));
  const along = Math.min(1, (height * 0.8) / (edges.top + edges.bottom || 1));
  return {
    top: edges.top * along,
    right: edges.right * across,
    bottom: edges.bottom * along,
    left: edges.left * across,
  };
}

/**
 * A map that was sent to a place rests a fraction of a dot beside it. It is still the place itself that
 * somebody looked up or stood at.
 */
export function restingAt(centre: Place, sentTo: Place, height: number): Place {
  const dot = height / 300;
  const isThere = Math.abs(centre.lat - sentTo.lat) < dot && Math.abs(centre.lng - sentTo.lng) < dot;
  return isThere ? sentTo : centre;
}
