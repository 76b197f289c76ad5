import { parseTable } from './parseTable.ts';

export type Point = { lat: number; lng: number };

/** A street of the demo's town. The demo locates an address by the street that it names. */
export type Place = Point & { name: string; pincode: string };

export type AddressRow = Partial<Point> & {
  id: number;
  address: string;
  address_type: string;
  source: string;
  area: string;
  is_default: boolean;
};

export type SharedPlace = Point & { address: string; updated_at: string };

export const CITY = 'Pune';

export const SHOP_PLACE = { lat: 18.5145, lng: 73.8512 };
export const SHOP_ADDRESS = '412, Laxmi Road, Narayan Peth, Pune 411030';

/** Columns: name | pincode | latitude | longitude */
const STREETS = `
Laxmi Road, Sadashiv Peth | 411030 | 18.5129 | 73.8478
FC Road, Shivajinagar | 411005 | 18.5236 | 73.8413
Karve Nagar, near Vandevi Mandir | 411052 | 18.4925 | 73.8196
Aundh, ITI Road | 411007 | 18.5593 | 73.8140
MG Road, Camp | 411001 | 18.5167 | 73.8791
Bibwewadi, Swami Vivekanand Marg | 411037 | 18.4735 | 73.8640
Paud Road, Kothrud | 411038 | 18.5074 | 73.8077
Baner Road, Baner | 411045 | 18.5590 | 73.7868
North Main Road, Koregaon Park | 411001 | 18.5362 | 73.8940
Datta Mandir Chowk, Viman Nagar | 411014 | 18.5679 | 73.9143
Magarpatta Road, Hadapsar | 411028 | 18.5089 | 73.9260
Sinhgad Road, Anand Nagar | 411051 | 18.4800 | 73.8235`;

export const PLACES: Place[] = parseTable(STREETS).map(([name = '', pincode = '', lat, lng]) => ({
  name,
  pincode,
  lat: Number(lat),
  lng: Number(lng),
}));

/** The distance in a straight line. */
export function kilometresBetween(one: Point, other: Point): number {
  const north = (one.lat - other.lat) * 110.6;
  const east = (one.lng - other.lng) * 111.3 * Math.cos((one.lat * Math.PI) / 180);
  return Math.hypot(north, east);
}

export const nearestPlace = (point: Point): Place =>
  PLACES.toSorted((one, other) => kilometresBetween(one, point) - kilometresBetween(other, point))[0]!;

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[a-z]{4,}|\d{6}/g) ?? [];
const COMMON = ['road', 'near', 'main', 'nagar', 'mandir', CITY.toLowerCase()];

/** The street that an address names. Words that many streets share do not count. */
export function findStreet(address: string): Place | undefined {
  const words = wordsOf(address).filter((word) => !COMMON.includes(word));
  const hits = ({ name, pincode }: Place): number =>
    [...wordsOf(name), pincode].filter((word) => words.includes(word)).length;
  const best = PLACES.toSorted((one, other) => hits(other) - hits(one))[0]!;
  return hits(best) ? best : undefined;
}
