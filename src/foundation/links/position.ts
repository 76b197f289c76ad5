import type { Position } from './outsideLinks';

/** Of the earth, in kilometres. */
const DIAMETER = 12742;

const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** As the crow flies. */
export function kmBetween(one: Position, other: Position): number {
  const north = Math.sin(radians(other.lat - one.lat) / 2) ** 2;
  const east = Math.sin(radians(other.lng - one.lng) / 2) ** 2;
  const part = north + Math.cos(radians(one.lat)) * Math.cos(radians(other.lat)) * east;
  return DIAMETER * Math.atan2(Math.sqrt(part), Math.sqrt(1 - part));
}

/** A position in words, to about a metre. */
export const spotOf = ({ lat, lng }: Position): string => `${lat.toFixed(5)}, ${lng.toFixed(5)}`;
