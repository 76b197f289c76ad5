import { groupedBy } from '../../foundation/groupedBy';
import type { Position } from '../../foundation/outsideLinks';
import type { Order, Rider } from '../../orders/orderRecords';
import { positionOf } from '../../orders/places/orderPlace';
import { type Fix, type Fixes, isPlace } from './fleetNode';

/** Out with an order, free, or not heard of. */
export type PartnerStatus = 'delivering' | 'standby' | 'offline';

export type FleetPartner = {
  id: number;
  name: string;
  /** Empty for somebody whom only the riders' app knows. */
  phone: string;
  color: string;
  status: PartnerStatus;
  /** "stale" when his last place is too old, "lost" when nobody knows its time. */
  freshness: 'live' | 'stale' | 'lost';
  onShift: boolean;
  /** Where he was last. */
  fix: Fix | null;
  /** What he has to deliver. */
  orders: Order[];
};

const COLORS = ['#2563eb', '#e11d48', '#16a34a', '#f59e0b', '#7c3aed', '#0891b2', '#db2777', '#65a30d'];

const FRESH_MS = 300_000;

const freshnessOf = (at: number, now: number): FleetPartner['freshness'] =>
  !at ? 'lost' : now - at < FRESH_MS ? 'live' : 'stale';

const ON_ROAD = ['out_for_delivery', 'rider_arrived', 'picked_up'];

function statusOf({ freshness, orders }: Pick<FleetPartner, 'freshness' | 'orders'>): PartnerStatus {
  if (freshness !== 'live') return 'offline';
  return orders.some(({ status }) => ON_ROAD.includes(status)) ? 'delivering' : 'standby';
}

/** Where the back office last heard of a rider. */
function serverFix({
  name,
  is_online,
  last_lat: lat,
  last_lng: lng,
  last_location_ms: at,
}: Rider): Fix | null {
  const place = { lat, lng };
  if (!at || !isPlace(place)) return null;
  const unknown = { bearing: 0, speed: 0, accuracy: 0 };
  return { ...place, ...unknown, at, isOnline: is_online, riderName: name, source: 'server' };
}

const RANKS: PartnerStatus[] = ['delivering', 'standby', 'offline'];

/**
 * Those who are live move every second and keep their places, so that a finger meets the row it was
 * meant for. Of the others the last seen stands first.
 */
const inOrder = (one: FleetPartner, other: FleetPartner): number =>
  RANKS.indexOf(one.status) - RANKS.indexOf(other.status) ||
  (one.status === 'offline' ? (other.fix?.at ?? 0) - (one.fix?.at ?? 0) : 0);

type Known = { riders: readonly Rider[]; fixes: Fixes; orders: readonly Order[]; now: number };

/** Everybody who delivers, with his last place and his orders. */
export function fleetPartners({ riders, fixes, orders, now }: Known): FleetPartner[] {
  const ids = riders.map(({ id }) => id).sort((one, other) => one - other);
  const given = new Map(groupedBy(orders, ({ delivery_boy_id }) => String(delivery_boy_id)));
  const partner = (
    place: number,
    who: Pick<FleetPartner, 'id' | 'name' | 'phone' | 'onShift' | 'fix'>,
  ): FleetPartner => {
    const state = { freshness: freshnessOf(who.fix?.at ?? 0, now), orders: given.get(String(who.id)) ?? [] };
    return { ...who, ...state, color: COLORS[place % COLORS.length]!, status: statusOf(state) };
  };
  const staff = riders.map((rider) => {
    const { id, name, phone, is_online: onShift } = rider;
    const [told, heard] = [fixes[id], serverFix(rider)];
    const fix = told && heard ? (heard.at > told.at ? heard : told) : (told ?? heard);
    return partner(ids.indexOf(id), { id, name, phone, onShift, fix });
  });
  const others = Object.entries(fixes).flatMap(([key, fix]) => {
    const id = Number(key);
    if (!(id > 0) || ids.includes(id)) return [];
    const name = fix.riderName || `Partner #${id}`;
    return [partner(riders.length + id, { id, name, phone: '', onShift: fix.isOnline, fix })];
  });
  return [...staff, ...others].sort(inOrder);
}

/** Where an order goes, as far as a map can show it. */
export const doorOf = ({ lat, lng, delivery_address }: Order): Position | null =>
  [{ lat, lng }, positionOf({ delivery_address }) ?? {}].find(isPlace) ?? null;

/** How long ago somebody was heard of; 0 is never. */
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
