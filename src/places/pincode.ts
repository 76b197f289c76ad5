import { SHOP_ADDRESS, SHOP_CITY } from '../foundation/config';
import { normalizeTypedText } from '../foundation/texts/typedInput';

const PINCODE = /(?<!\d)[1-9]\d{2} ?\d{3}(?!\d)/;

/** The PIN code in an address, as six digits, also if it is written as "411 007". */
export const pincodeIn = (address = ''): string =>
  PINCODE.exec(normalizeTypedText(address))?.[0].replace(' ', '') ?? '';

/** The first three digits of the PIN code, which stand for its district. */
const districtIn = (address: string): string => pincodeIn(address).slice(0, 3);

/** The shop's town, for an address without a town. Empty if the address has a PIN code of another district. */
export const assumedTown = (address: string): string =>
  ['', districtIn(SHOP_ADDRESS)].includes(districtIn(address)) ? SHOP_CITY : '';
