import { num } from '../../foundation/texts/numbers';
import type { Position } from '../../foundation/links/outsideLinks';
import { isSet, type Row } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';
import { hasPin } from '../../places/orderPlace';

/** Where a rider was, and how he moved there. */
export type Fix = Position & {
  /** Degrees clockwise from north. */
  bearing: number;
  /** Metres in a second. */
  speed: number;
  /** The rider is within so many metres; 0 when nobody says. */
  accuracy: number;
  /** In milliseconds since the epoch; 0 when nobody says. */
  at: number;
  isOnline: boolean;
  riderName: string;
  /** The riders' own app, or what the back office has heard of it. */
  source: 'app' | 'server';
};

/** By the riders' ids. */
export type Fixes = Record<string, Fix>;

/** What the riders' app has written, as far as anybody knows. */
export type FleetNode = unknown;

const isTree = (value: unknown): value is Row => typeof value === 'object' && value !== null;

/** A place on this earth. Either coordinate at 0 is one that was never set. */
export const isPlace = (place: Partial<Position>): place is Position =>
  hasPin(place) && Math.abs(place.lat) <= 90 && Math.abs(place.lng) <= 180;

function fixOf(child: Row): Fix | null {
  const fix = isTree(child.location) ? child.location : child;
  const place = { lat: num(fix.lat ?? fix.latitude), lng: num(fix.lng ?? fix.longitude) };
  if (!isPlace(place)) return null;
  return {
    ...place,
    bearing: num(fix.bearing),
    speed: num(fix.speed),
    accuracy: num(fix.accuracy),
    at: num(fix.last_updated),
    isOnline: isSet(fix.is_online),
    riderName: textOf(fix.rider_name),
    source: 'app',
  };
}

/** An event leaves all other riders' parts as they are: those are not read again, and their fixes stay the same. */
const known = new WeakMap<object, Fix | null>();

/** Where everybody is. The database sends a list when the ids are small numbers. */
export function fixesIn(node: FleetNode): Fixes {
  const fixes: Fixes = {};
  for (const [id, child] of isTree(node) ? Object.entries(node) : []) {
    if (!isTree(child)) continue;
    if (!known.has(child)) known.set(child, fixOf(child));
    const fix = known.get(child);
    if (fix) fixes[id] = fix;
  }
  return fixes;
}

/** "put" takes the place of what was there, "patch" lies over it. Null is nothing. */
export type Change = { kind: 'put' | 'patch'; path: string; data: unknown };

const branches = (node: unknown): Row => (isTree(node) ? { ...node } : {});

const stepsOf = (path: string): string[] => path.split('/').filter(Boolean);

function changed(node: unknown, kind: Change['kind'], [name, ...further]: string[], data: unknown): unknown {
  if (name === undefined && kind === 'put') return data;
  // Each name that lies over it is a path of its own: "12/location" is a part of rider 12.
  if (name === undefined)
    return Object.entries(branches(data)).reduce(
      (all, [path, part]) => changed(all, 'put', stepsOf(path), part),
      node,
    );
  const { [name]: child, ...others } = branches(node);
  const next = changed(child, kind, further, data) ?? null;
  return next === null ? others : { ...others, [name]: next };
}

/** The node after a change, with everything beside its path as it was. */
export const withChange = (node: FleetNode, { kind, path, data }: Change): FleetNode =>
  changed(node, kind, stepsOf(path), data);
