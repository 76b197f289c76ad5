import type { PurchaseParty } from '../purchaseRecords';

/** The states by the two digits that begin a GST number, from 01 on; nobody has 25 any more. */
const GST_STATES =
  `Jammu and Kashmir, Himachal Pradesh, Punjab, Chandigarh, Uttarakhand, Haryana, Delhi, Rajasthan,
Uttar Pradesh, Bihar, Sikkim, Arunachal Pradesh, Nagaland, Manipur, Mizoram, Tripura, Meghalaya, Assam, West Bengal,
Jharkhand, Odisha, Chhattisgarh, Madhya Pradesh, Gujarat, , Dadra and Nagar Haveli and Daman and Diu, Maharashtra,
Andhra Pradesh, Karnataka, Goa, Lakshadweep, Kerala, Tamil Nadu, Puducherry, Andaman and Nicobar Islands, Telangana,
Andhra Pradesh, Ladakh`
    .split(',')
    .map((state) => state.trim());

/** The digits that a state's GST numbers begin with; Maharashtra's for a state that nobody knows. */
export function gstCodeOf(state: string): string {
  const place = GST_STATES.indexOf(state);
  return String(place < 0 ? 27 : place + 1).padStart(2, '0');
}

/** The state that GST is reckoned by for a supplier, as far as the book or the GST number tells. */
export const supplyState = ({ state, gstin }: Pick<PurchaseParty, 'state' | 'gstin'>): string | undefined =>
  state.trim() ||
  (/^\d\d/.test(gstin.trim()) ? GST_STATES[Number(gstin.trim().slice(0, 2)) - 1] : '') ||
  undefined;
