import type { GeoPosition } from './outsideLinks';

const EARTH_DIAMETER_KM = 12742;

const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** The distance in a straight line. */
export function kmBetween(from: GeoPosition, to: GeoPosition): number {
  const north = Math.sin(radians(to.lat - from.lat) / 2) ** 2;
  const east = Math.sin(radians(to.lng - from.lng) / 2) ** 2;
  const haversine = north + Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * east;
  return EARTH_DIAMETER_KM * Math.atan2(Math.sqrt(haversine), Math.sqrt(1 - haversine));
}

/** A position as text, accurate to about a metre. */
export const positionText = ({ lat, lng }: GeoPosition): string => `${lat.toFixed(5)}, ${lng.toFixed(5)}`;
