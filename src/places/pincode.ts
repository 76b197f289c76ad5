import { SHOP_ADDRESS, SHOP_CITY } from '../foundation/config';

/** The six digits of a pincode in an address. */
export const pincodeIn = (address: string): string => /\b[1-9]\d{5}\b/.exec(address)?.[0] ?? '';

/** A pincode's first three digits name its district. */
const districtIn = (address: string): string => pincodeIn(address).slice(0, 3);

/** The town of an address that names none: the shop's own, unless its pincode is another district's. */
export const townOf = (address: string): string =>
  ['', districtIn(SHOP_ADDRESS)].includes(districtIn(address)) ? SHOP_CITY : '';
