import type { PurchaseParty } from '../purchaseRecords';

/** The states in the order of the first two digits of GST numbers, from 01 on. No state has 25 any more. */
const GST_STATES =
  `Jammu and Kashmir, Himachal Pradesh, Punjab, Chandigarh, Uttarakhand, Haryana, Delhi, Rajasthan,
Uttar Pradesh, Bihar, Sikkim, Arunachal Pradesh, Nagaland, Manipur, Mizoram, Tripura, Meghalaya, Assam, West Bengal,
Jharkhand, Odisha, Chhattisgarh, Madhya Pradesh, Gujarat, , Dadra and Nagar Haveli and Daman and Diu, Maharashtra,
Andhra Pradesh, Karnataka, Goa, Lakshadweep, Kerala, Tamil Nadu, Puducherry, Andaman and Nicobar Islands, Telangana,
Andhra Pradesh, Ladakh`
    .split(',')
    .map((state) => state.trim());

/** The first two digits of a state's GST numbers; those of Maharashtra for an unknown state. */
export function gstStateCode(state: string): string {
  const place = GST_STATES.indexOf(state);
  return String(place < 0 ? 27 : place + 1).padStart(2, '0');
}

/** The supplier's state for GST, from his record or his GST number; undefined when unknown. */
export const supplyState = ({ state, gstin }: Pick<PurchaseParty, 'state' | 'gstin'>): string | undefined =>
  state.trim() ||
  (/^\d\d/.test(gstin.trim()) ? GST_STATES[Number(gstin.trim().slice(0, 2)) - 1] : '') ||
  undefined;
