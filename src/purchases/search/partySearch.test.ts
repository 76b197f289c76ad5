import type { PurchaseParty } from '../purchaseRecords';
import { searchPurchaseParties } from './partySearch';

const party = (name: string, more: Partial<PurchaseParty> = {}): PurchaseParty => ({
  id: name.length,
  name,
  mobile: '',
  city: '',
  gstin: '',
  state: '',
  balance: 0,
  isSupplier: true,
  ...more,
});
const NAVKAR = party('Navkar Dry Fruits Trading Company, Importers & Wholesalers', { city: 'Vashi' });
const KONKAN = party('Konkan Kaju Udyog', { mobile: '+91 98900 06133', gstin: '27AACFK9921L1ZX' });
const DAIRY = party('श्री बालाजी डेयरी फार्म');

test.each([
  ['!', [NAVKAR, KONKAN, DAIRY]],
  ['vashi', [NAVKAR]],
  ['aacfk', [KONKAN]],
  ['0613', [KONKAN]],
  ['061', []],
  ['बालाजी', [DAIRY]],
  ['balaji', [DAIRY]],
  ['Balajee dairy', [DAIRY]],
  ['konkn udyg', [KONKAN]],
  // The beginning of a long name is enough.
  ['nawker', [NAVKAR]],
  ['navkr dri frut', [NAVKAR]],
  ['shah', []],
])('“%s” finds the matching parties', (search, found) => {
  expect(searchPurchaseParties([NAVKAR, KONKAN, DAIRY], search)).toEqual(found);
});
