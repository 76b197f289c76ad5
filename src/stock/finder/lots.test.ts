/*
 * Checks how scanned text becomes a lot code, how a lot's details are worded, and how lots are
 * fetched, cached and read offline. The wording tests change one base lot, while the last test
 * runs against the `office` test server and depends on the order of its steps.
 */
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { lotFacts } from './lotFacts';
import { fetchLotsOfGrade, findLot, type Lot, parseLotCode } from './lots';

// Spaces and case are forgiven and a link's path may hold the code, but not its query. Codes with
// too few or too many digits give an empty string.
test.each([
  [' L00123 ', 'L00123'],
  ['l000457', 'L000457'],
  ['https://kvr.example/s/l00123?from=sticker', 'L00123'],
  ['https://kvr.example/s/abc?lot=L00123', ''],
  ['L78', ''],
  ['L2020202020', ''],
  ['LOT789', ''],
])('the scanned text %p names the lot %p', (scanned, code) => expect(parseLotCode(scanned)).toBe(code));

/**
 * The figures agree with each other: 4 bags × 2.5 = 10 received, of which 7 are left and 3 sold.
 */
const lot: Lot = {
  code: 'L000457',
  isVoid: false,
  product_id: 1,
  product_name: 'Kaju',
  quality_id: 11,
  quality_name: 'W240',
  unit: 'Kg',
  qty: 10,
  packUnit: 'Bag',
  packFactor: 2.5,
  packs: 4,
  left: 7,
  sold: 3,
  stock: 20,
  rate: 0,
  cost: undefined,
  labels: 0,
  supplier: '',
  bill: 'INV/7',
  voucher: 'PUR-9',
  boughtOn: '',
  madeOn: '2026-12-01',
  expiresOn: '2027-01-01',
};

// Packs round down: 7 / 3 = 2.33 reads 2.3. With today fixed at 2026-12-25, the last row is 31
// days away, one past the limit for a warning.
test.each<[string, Partial<Lot>, string, string | undefined]>([
  ['Received', {}, '4 Bag × 2.5 Kg = 10 Kg', undefined],
  ['Received', { packUnit: '' }, '10 Kg', undefined],
  ['Left In Batch', { packFactor: 3 }, '7 Kg (≈ 2.3 Bag) · 3 sold', 'good'],
  ['Left In Batch', { packFactor: 2 }, '7 Kg (≈ 3.5 Bag) · 3 sold', 'good'],
  ['Left In Batch', { left: 0, sold: 10 }, 'Finished · 10 sold', undefined],
  ['Bill', {}, 'INV/7 (PUR-9)', undefined],
  ['Bill', { bill: '' }, 'PUR-9', undefined],
  ['MFG Date', {}, '01/12/26', undefined],
  ['Cost', { cost: { rate: 0, total: 5000 } }, '₹0 / Kg · ₹5,000 total', undefined],
  ['Expiry', { expiresOn: '2026-12-24' }, '24/12/26 · Expired', 'bad'],
  ['Expiry', { expiresOn: '2026-12-25' }, '25/12/26 · 0 days left', 'soon'],
  ['Expiry', { expiresOn: '2027-01-25' }, '25/01/27', undefined],
])('%s of a lot with %j reads %p', (name, change, text, tone) => {
  const facts = lotFacts({ ...lot, ...change }, '2026-12-25');
  expect(facts.find((fact) => fact.name === name)).toEqual({ name, text, ...(tone && { tone }) });
});

test('unknown details of a lot are left out', () => {
  // An empty expiry date parses to NaN, which fails both day comparisons, so the line ends up with
  // empty text and is filtered out whatever today is.
  const names = lotFacts({ ...lot, expiresOn: '' }).map(({ name }) => name);
  expect(names).toEqual(['Received', 'Left In Batch', 'Bill', 'MFG Date']);
});

test('a lot includes its cost for users who may see it, and is available offline afterwards', async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(4));
  const packers = await findLot('L009000');
  expect(packers).toMatchObject({ code: 'L009000', unit: 'Kg' });
  expect(packers?.cost).toBeUndefined();
  await keepToken(office.tokenFor(1));
  const seen = await findLot('L009000');
  expect(seen?.cost?.total).toBeGreaterThan(0);
  expect((await fetchLotsOfGrade(seen!.quality_id))[0]).toEqual(seen);
  expect(await findLot('L999999')).toBeNull();
  // A successful reply with an empty list in place of the lot must read as "not found", not as a
  // lot.
  office.faults.add({ kind: 'text', text: '{"success":true,"data":{"lot":[]}}', times: 1 });
  expect(await findLot('L999998')).toBeNull();
  office.faults.add({ kind: 'drop' });
  // With the connection dropped, the answer can only be the copy kept from the earlier fetch, cost
  // included.
  expect(await findLot('L009000')).toEqual(seen);
});
