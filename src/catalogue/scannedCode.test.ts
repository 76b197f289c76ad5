import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { keepToken } from '../foundation/session/token';
import { packPrice } from './pricing';
import { fetchPosCatalog } from './catalogue';
import { lookupBarcode, resolveCodeLocally } from './scannedCode';

/** The product's name, default grade and default pack. */
const read = (product: CatalogProduct | null): unknown[] | null =>
  product && [
    product.name,
    product.qualities.filter(({ is_default }) => is_default).map(({ quality_name }) => quality_name),
    product.packs.filter(({ is_default }) => is_default).map(({ label }) => label),
  ];

const asked = (): number => office.requests.filter((name) => name === 'kq_scan_barcode').length;

let products: CatalogProduct[] = [];
beforeAll(async () => {
  await keepToken(office.tokenFor(1));
  ({ products } = await fetchPosCatalog());
});

// Kaju Katli has the grades 1001 and 1002. 20007 is the id of the fixed price of grade 1002 in the 500g box.
test.each([
  ['001002020007', ['Kaju Katli', ['Classic'], ['500g']]],
  ['0010020200074', ['Kaju Katli', ['Classic'], ['500g']]],
  ['001002 020007', ['Kaju Katli', ['Classic'], ['500g']]],
  ['001002000000', ['Kaju Katli', ['Classic'], []]],
  ['000000001002', ['Kaju Katli', ['Classic'], []]],
  ['001002099999', null],
  ['999999020007', null],
  ['000000000000', null],
  ['00100202000', null],
  ['kaju', null],
])('the label code %s', (code, found) => expect(read(resolveCodeLocally(code, products))).toEqual(found));

test.each([
  ['https://shop.example/s/001002020007/?from=label#top', ['Kaju Katli', ['Classic'], ['500g']]],
  ['HTTP://shop.example/in/s/001002020007', ['Kaju Katli', ['Classic'], ['500g']]],
  [' 101 ', ['Kaju Katli', ['Premium'], ['250g']]],
])('%s needs no network', async (text, found) => {
  expect(read(await lookupBarcode(text, products))).toEqual(found);
  expect(asked()).toBe(0);
});

test("a manufacturer's barcode returns the unchanged product of the catalogue", async () => {
  const [packed] = products.filter(({ barcode }) => barcode?.startsWith('0'));
  expect(packed?.barcode).toHaveLength(13);
  expect(await lookupBarcode(packed?.barcode ?? '', products)).toBe(packed);
});

test('a barcode matches with or without separators between its digits', async () => {
  const [katli, other] = products;
  const grouped = { ...other!, barcode: '8 901234 567894' };
  for (const code of ['8901234567894', '8901-2345-67894', '८९०१२३४५६७८९४'])
    expect(await lookupBarcode(code, [katli!, grouped])).toBe(grouped);
  expect(asked()).toBe(0);
});

test("an unknown manufacturer's code finds nothing, although it begins with the number of a grade", async () =>
  expect(await lookupBarcode('0010020001297', products)).toBeNull());

test('a 12-digit code is found although scanners put a 0 in front of it', async () => {
  const [katli, imported] = products;
  const withCode = { ...imported!, barcode: '712345678904' };
  expect(await lookupBarcode('0712345678904', [katli!, withCode])).toBe(withCode);
  expect(asked()).toBe(0);
  // The next code is known only to the back office.
  office.shop.products = office.shop.products.map((one) =>
    one.id === 101 ? { ...one, barcode: '812345678903' } : one,
  );
  expect(read(await lookupBarcode('0812345678903', products))?.[0]).toBe('Kaju Katli');
});

describe('a code that only the back office knows', () => {
  const CODE = '001002020007';
  /** An outdated catalogue, without the 500g box. */
  const older = (): CatalogProduct[] =>
    products.map((one) => ({
      ...one,
      packs: one.packs.filter(({ label }) => label !== '500g'),
      variation_prices: one.variation_prices.filter(({ id }) => id !== 20_007),
    }));

  test('returns the scanned pack with the price and units of the catalogue', async () => {
    const sameDay = products.map((one) => ({
      ...one,
      variation_prices: one.variation_prices.map((price) => ({ ...price, id: undefined, price: 499 })),
    }));
    const found = await lookupBarcode(CODE, sameDay);
    expect(read(found)).toEqual(['Kaju Katli', ['Classic'], ['500g']]);
    const grade = found?.qualities[1];
    const pack = found?.packs[1];
    expect(found && grade && pack && packPrice(found, grade, pack)).toBe(499);
    expect(read(await lookupBarcode(CODE, older()))).toEqual(['Kaju Katli', ['Classic'], ['500g']]);
    expect(asked()).toBe(1);
  });

  test("returns the back office's description if the catalogue lacks the product, and asks only once", async () => {
    expect(await lookupBarcode('001002020008', [])).toMatchObject({
      id: 101,
      name: 'Kaju Katli',
      barcode: '001002020008',
      qualities: [{ id: 1002, price_per_kg: 980, is_default: true }],
      packs: [{ pack_id: 3, label: '1kg', weight_grams: 1000, is_default: true }],
    });
    await lookupBarcode('001002020008', []);
    expect(asked()).toBe(1);
    // With a new catalogue the rate in the reply may be outdated, so it asks again.
    await fetchPosCatalog(true);
    await lookupBarcode('001002020008', []);
    expect(asked()).toBe(2);
  });

  test.each([
    ['by their weight', { unit_grams: 500 }, 500],
    ['by the kilogram where it says none', {}, 1000],
    ['by the kilogram where it says 0', { unit_grams: '0' }, 1000],
  ])('takes a reply without a pack as goods sold %s', async (_, said, grams) => {
    const data = { product_id: 101, quality_id: 1001, product_name: 'Kaju Katli', ...said };
    office.faults.add({ on: 'kq_scan_barcode', kind: 'text', text: JSON.stringify({ success: true, data }) });
    const found = await lookupBarcode(`89012345${grams}${Object.keys(said).length}`, products);
    expect(found?.packs.find(({ is_default }) => is_default)?.weight_grams).toBe(grams);
  });

  test('still finds its grade if the back office does not answer', async () => {
    office.faults.add({ on: 'kq_scan_barcode', kind: 'drop' });
    expect(read(await lookupBarcode('001002099999', products))).toEqual([
      'Kaju Katli',
      ['Classic'],
      ['250g'],
    ]);
    expect(await lookupBarcode('4006381333931', products)).toBeNull();
    expect(await lookupBarcode('  ', products)).toBeNull();
  });
});
