import { num } from '../../foundation/texts/numbers';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { isTruthyFlag, type Row } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';
import { hasPin } from '../../places/orderPlace';

/** A rider's position at one moment, with speed and direction. */
export type GpsFix = GeoPosition & {
  /** Degrees clockwise from north. */
  bearing: number;
  /** In metres per second. */
  speed: number;
  /** The GPS error in metres; 0 if unknown. */
  accuracy: number;
  /** In milliseconds since the epoch; 0 if unknown. */
  at: number;
  isOnline: boolean;
  riderName: string;
  /** Whether the position comes directly from the riders' app, or from the back office. */
  source: 'app' | 'server';
};

/** The latest fix of each rider, keyed by the rider's id. */
export type GpsFixes = Record<string, GpsFix>;

/** The part of the database where the riders' app writes positions. Its content has not been checked yet. */
export type FleetNode = unknown;

const isTree = (value: unknown): value is Row => typeof value === 'object' && value !== null;

/** Whether these are valid coordinates. A coordinate of 0 was never set. */
export const isValidPosition = (place: Partial<GeoPosition>): place is GeoPosition =>
  hasPin(place) && Math.abs(place.lat) <= 90 && Math.abs(place.lng) <= 180;

function fixOf(child: Row): GpsFix | null {
  const fix = isTree(child.location) ? child.location : child;
  const place = { lat: num(fix.lat ?? fix.latitude), lng: num(fix.lng ?? fix.longitude) };
  if (!isValidPosition(place)) return null;
  return {
    ...place,
    bearing: num(fix.bearing),
    speed: num(fix.speed),
    accuracy: num(fix.accuracy),
    at: num(fix.last_updated),
    isOnline: isTruthyFlag(fix.is_online),
    riderName: textOf(fix.rider_name),
    source: 'app',
  };
}

/**
 * Parsed fixes, by the part of the node that they were read from. An event replaces only one rider's part, so the
 * others get the same fix object again and are not rendered again.
 */
const knownFixes = new WeakMap<object, GpsFix | null>();

/** Reads the positions of all riders. The database sends an array if the ids are small numbers. */
export function parseFleetNode(node: FleetNode): GpsFixes {
  const fixes: GpsFixes = {};
  for (const [id, child] of isTree(node) ? Object.entries(node) : []) {
    if (!isTree(child)) continue;
    if (!knownFixes.has(child)) knownFixes.set(child, fixOf(child));
    const fix = knownFixes.get(child);
    if (fix) fixes[id] = fix;
  }
  return fixes;
}

/** "put" replaces the data at the path, "patch" merges into it. Null removes data. */
export type FleetChange = { kind: 'put' | 'patch'; path: string; data: unknown };

const branches = (node: unknown): Row => (isTree(node) ? { ...node } : {});

const stepsOf = (path: string): string[] => path.split('/').filter(Boolean);

function applyChange(
  node: unknown,
  kind: FleetChange['kind'],
  [name, ...further]: string[],
  data: unknown,
): unknown {
  if (name === undefined && kind === 'put') return data;
  // The keys of a patch can be paths themselves: "12/location" is a part of rider 12.
  if (name === undefined)
    return Object.entries(branches(data)).reduce(
      (all, [path, part]) => applyChange(all, 'put', stepsOf(path), part),
      node,
    );
  const { [name]: child, ...others } = branches(node);
  const next = applyChange(child, kind, further, data) ?? null;
  return next === null ? others : { ...others, [name]: next };
}

/** The node after a change. Everything outside the changed path keeps the same objects. */
export const applyFleetChange = (node: FleetNode, { kind, path, data }: FleetChange): FleetNode =>
  applyChange(node, kind, stepsOf(path), data);
