import type { GeoPosition } from '../../foundation/links/outsideLinks';
import type { AdsPlace } from '../adsRecords';

/** The radii around the shop that can be chosen, in kilometres. */
export const SHOP_RADII_KM = [3, 5, 8, 12, 20];

const AROUND = 'around the shop';

const isAroundShop = ({ type, name }: AdsPlace): boolean => type === 'pin' && name.endsWith(AROUND);

/** The chosen radius around the shop; undefined if there is none. */
export const shopRadiusIn = (places: readonly AdsPlace[]): unknown => places.find(isAroundShop)?.radius_km;

/** Sets the radius around the shop, in place of the previous one. */
export const withShopRadius = (
  places: readonly AdsPlace[],
  { lat, lng }: GeoPosition,
  radius: number,
): AdsPlace[] => [
  ...places.filter((place) => !isAroundShop(place)),
  { type: 'pin', name: `${radius} km ${AROUND}`, lat, lng, radius_km: radius },
];

/** Adds a place, unless it is in the list already. */
export const withAreaAdded = (places: readonly AdsPlace[], found: AdsPlace): AdsPlace[] =>
  found.key && places.some(({ key }) => key === found.key) ? [...places] : [...places, found];
