import type { GeoPosition } from '../foundation/links/outsideLinks';
import type { Order } from '../foundation/records/orderRecords';
import { num } from '../foundation/texts/numbers';

type Located = Pick<Order, 'lat' | 'lng' | 'delivery_address'>;

/** Coordinates that somebody has pasted into an address. House numbers never have three decimals. */
const COORDINATES = /(-?(?<!\d)\d{1,3}\.\d{3,})\s*,\s*(-?\d{1,3}\.\d{3,})/;

function validPosition(lat: unknown, lng: unknown): GeoPosition | null {
  const position = { lat: num(lat, NaN), lng: num(lng, NaN) };
  const isPlace = Number.isFinite(position.lat) && Number.isFinite(position.lng);
  return isPlace && (position.lat || position.lng) ? position : null;
}

/** The position of an order's address: its pin, or else the coordinates in its address. */
export function orderPinOrCoordinates({ lat, lng, delivery_address: address }: Located): GeoPosition | null {
  const [, north, east] = COORDINATES.exec(address ?? '') ?? [];
  return validPosition(lat, lng) ?? validPosition(north, east);
}

/** Whether the place has a pin. A coordinate of 0 means that it has none. */
export const hasPin = <Place extends Partial<Record<keyof GeoPosition, number | null>>>(
  place: Place,
): place is Place & GeoPosition => !!place.lat && !!place.lng;

/**
 * Whether a pin is kept while its address is edited. A pin that came with the address is dropped at the next
 * change. A pin that was set by hand is dropped when several letters are deleted at once or the address is emptied,
 * because the new address may be elsewhere, and the rider would go to the old door.
 */
export const isPinKeptAfterEdit = (cameWithAddress: boolean, before: string, address: string): boolean =>
  !cameWithAddress && address.trim() !== '' && address.length >= before.length - 1;

/** What to search for on a map: the exact position, or else the address. Empty without either. */
export const orderMapTarget = (order: Located): GeoPosition | string =>
  orderPinOrCoordinates(order) ?? order.delivery_address ?? '';
