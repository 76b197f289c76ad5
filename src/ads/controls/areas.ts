import type { Position } from '../../foundation/links/outsideLinks';
import type { AdsPlace } from '../adsRecords';

/** How far around the shop ads may be shown, in kilometres. */
export const RADII = [3, 5, 8, 12, 20];

const AROUND = 'around the shop';

const isAroundShop = ({ type, name }: AdsPlace): boolean => type === 'pin' && name.endsWith(AROUND);

/** The radius around the shop among these places; undefined where there is none. */
export const radiusIn = (places: readonly AdsPlace[]): unknown => places.find(isAroundShop)?.radius_km;

/** The places with this circle around the shop in place of any other. */
export const withRadius = (
  places: readonly AdsPlace[],
  { lat, lng }: Position,
  radius: number,
): AdsPlace[] => [
  ...places.filter((place) => !isAroundShop(place)),
  { type: 'pin', name: `${radius} km ${AROUND}`, lat, lng, radius_km: radius },
];

/** The places with a found one behind them, unless it is there already. */
export const withPlace = (places: readonly AdsPlace[], found: AdsPlace): AdsPlace[] =>
  found.key && places.some(({ key }) => key === found.key) ? [...places] : [...places, found];
