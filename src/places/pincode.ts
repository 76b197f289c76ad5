import { SHOP_ADDRESS, SHOP_CITY } from '../foundation/config';
import { normalizeTypedText } from '../foundation/texts/typedInput';

const PINCODE = /(?<!\d)[1-9]\d{5}(?!\d)/;
/** Only after a comma or at the end, because an address may begin with a flat and a house: "304 412 Laxmi Road". */
const SPACED_PINCODE = /(?<!\d)[1-9]\d{2} \d{3}(?!\d)(?:(?<=[,\n].*)|$)/;

/** The PIN code in an address, as six digits, also if it is written as "411 007". */
export function pincodeIn(address = ''): string {
  const text = normalizeTypedText(address);
  return (PINCODE.exec(text) ?? SPACED_PINCODE.exec(text))?.[0].replace(' ', '') ?? '';
}

/** The first three digits of the PIN code, which stand for its district. */
const districtIn = (address: string): string => pincodeIn(address).slice(0, 3);

/** The shop's town, for an address without a town. Empty if the address has a PIN code of another district. */
export const assumedTown = (address: string): string =>
  ['', districtIn(SHOP_ADDRESS)].includes(districtIn(address)) ? SHOP_CITY : '';
