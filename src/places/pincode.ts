import { SHOP_ADDRESS, SHOP_CITY } from '../foundation/config';
import { plainTyped } from '../foundation/texts/typed';

const PINCODE = /(?<!\d)[1-9]\d{2} ?\d{3}(?!\d)/;

/** The six digits of a pincode in an address, "411 007" too. */
export const pincodeIn = (address = ''): string =>
  PINCODE.exec(plainTyped(address))?.[0].replace(' ', '') ?? '';

/** A pincode's first three digits name its district. */
const districtIn = (address: string): string => pincodeIn(address).slice(0, 3);

/** The town of an address that names none: the shop's own, unless its pincode is another district's. */
export const townOf = (address: string): string =>
  ['', districtIn(SHOP_ADDRESS)].includes(districtIn(address)) ? SHOP_CITY : '';
