import { groupBy } from '../../foundation/texts/groupBy';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import type { Order, Rider } from '../../foundation/records/orderRecords';
import { assignedRiderOf } from '../../orders/orderFacts';
import { orderPinOrCoordinates } from '../../places/orderPlace';
import { type GpsFix, type GpsFixes, isValidPosition } from './fleetNode';
import { colors } from '../../foundation/look/tokens';

/** On the way with an order, free, or without a current position. */
export type PartnerStatus = 'delivering' | 'standby' | 'offline';

export type FleetPartner = {
  id: number;
  name: string;
  /** Empty if only the riders' app knows the rider, and not the back office. */
  phone: string;
  color: string;
  status: PartnerStatus;
  /** "stale" if the last position is too old, "lost" if its time is unknown. */
  freshness: 'live' | 'stale' | 'lost';
  onShift: boolean;
  /**
   * The last position that the back office has. `lastFix` gives the current one, which changes every second.
   */
  backOfficeFix: GpsFix | null;
  /** How long ago the last position was reported, as text. */
  ago: string;
  /** The orders that the rider has to deliver. */
  orders: Order[];
};

/** These colours have no meaning, they only tell riders apart. */
const COLORS = [
  colors.primary,
  '#e11d48',
  colors.go,
  colors.amber,
  colors.violet,
  '#0891b2',
  '#db2777',
  '#65a30d',
];

const FRESH_MS = 300_000;

const freshnessOf = (at: number, now: number): FleetPartner['freshness'] =>
  !at ? 'lost' : now - at < FRESH_MS ? 'live' : 'stale';

const ON_ROAD = ['out_for_delivery', 'rider_arrived', 'picked_up'];

function statusOf({ freshness, orders }: Pick<FleetPartner, 'freshness' | 'orders'>): PartnerStatus {
  if (freshness !== 'live') return 'offline';
  return orders.some(({ status }) => ON_ROAD.includes(status)) ? 'delivering' : 'standby';
}

/** The rider's last position in the back office; null if it has none. */
function serverFix({
  name,
  is_online,
  last_lat: lat,
  last_lng: lng,
  last_location_ms: at,
}: Rider): GpsFix | null {
  const place = { lat, lng };
  if (!at || !isValidPosition(place)) return null;
  const unknown = { bearing: 0, speed: 0, accuracy: 0 };
  return { ...place, ...unknown, at, isOnline: is_online, riderName: name, source: 'server' };
}

/** The rider's last position: the newer one of what the riders' app and the back office have. */
export function lastFix(
  { id, backOfficeFix }: Pick<FleetPartner, 'id' | 'backOfficeFix'>,
  fixes: GpsFixes,
): GpsFix | null {
  const appFix = fixes[id];
  return appFix && appFix.at >= (backOfficeFix?.at ?? 0) ? appFix : backOfficeFix;
}

const RANKS: PartnerStatus[] = ['delivering', 'standby', 'offline'];

type FleetData = { riders: readonly Rider[]; fixes: GpsFixes; orders: readonly Order[]; now: number };

/** All riders with their status, colour and orders, including those whom only the riders' app knows. */
export function buildFleetPartners({ riders, fixes, orders, now }: FleetData): FleetPartner[] {
  const ids = riders.map(({ id }) => id).sort((one, other) => one - other);
  const ordersByRider = new Map(groupBy(orders, (order) => String(assignedRiderOf(order).id)));
  const seenAt = (partner: Pick<FleetPartner, 'id' | 'backOfficeFix'>): number =>
    lastFix(partner, fixes)?.at ?? 0;
  const partner = (
    place: number,
    who: Pick<FleetPartner, 'id' | 'name' | 'phone' | 'onShift' | 'backOfficeFix'>,
  ): FleetPartner => {
    const at = seenAt(who);
    const state = { freshness: freshnessOf(at, now), orders: ordersByRider.get(String(who.id)) ?? [] };
    const look = { color: COLORS[place % COLORS.length]!, status: statusOf(state), ago: seenAgo(at, now) };
    return { ...who, ...state, ...look };
  };
  const staff = riders.map((rider) => {
    const { id, name, phone, is_online: onShift } = rider;
    return partner(ids.indexOf(id), { id, name, phone, onShift, backOfficeFix: serverFix(rider) });
  });
  const others = Object.entries(fixes).flatMap(([key, fix]) => {
    const id = Number(key);
    if (!(id > 0) || ids.includes(id)) return [];
    const name = fix.riderName || `Partner #${id}`;
    return [partner(riders.length + id, { id, name, phone: '', onShift: fix.isOnline, backOfficeFix: null })];
  });
  // Live riders keep their order although they move every second, so that a tap hits the right row. Offline riders
  // are sorted by their last report, the newest first.
  return [...staff, ...others].sort(
    (one, other) =>
      RANKS.indexOf(one.status) - RANKS.indexOf(other.status) ||
      (one.status === 'offline' ? seenAt(other) - seenAt(one) : 0),
  );
}

/**
 * The position of an order's address; null if neither the order nor the text of its address has coordinates.
 */
export const orderPosition = ({ lat, lng, delivery_address }: Order): GeoPosition | null =>
  [{ lat, lng }, orderPinOrCoordinates({ delivery_address }) ?? {}].find(isValidPosition) ?? null;

export const orderPositions = (orders: Order[]): GeoPosition[] =>
  orders.map(orderPosition).filter((door) => door !== null);

/** For example "5m ago". An `at` of 0 means never. */
export function seenAgo(at: number, now: number): string {
  if (!at) return 'Never';
  const seconds = Math.max(0, Math.floor((now - at) / 1000));
  if (seconds < 10) return 'Just now (Live)';
  if (seconds < 60) return `${seconds}s ago`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.floor(minutes / 60);
  return hours < 48 ? `${hours}h ago` : `${Math.floor(hours / 24)}d ago`;
}
