import { pincodeIn } from './pincode';

test.each([
  ['Office 301 302, Laxmi Road, Pune 411030', '411030'],
  ['Flat 304 412, Laxmi Road, Pune', ''],
  ['Hill Road, Mumbai ४०० ०५० Maharashtra', '400050'],
  ['Hill Road Mumbai 400 050', '400050'],
])('the pincode in "%s" is "%s"', (address, pincode) => {
  expect(pincodeIn(address)).toBe(pincode);
});
