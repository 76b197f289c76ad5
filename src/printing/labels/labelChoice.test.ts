import { half, katli, modak, quarter, regular, special } from '../../../tests/examples';
import { resolveCodeLocally } from '../../catalogue/scannedCode';
import type { CatalogProduct, PosCatalog } from '../../foundation/records/catalogRecords';
import { type LabelChoice, labelChoiceOfScan, labelItemTitle, resolveLabelChoice } from './labelChoice';

const kilo = { pack_id: 3, label: '1kg', weight_grams: 1000 };

/** "Regular" has three packs and the price of a pack that no longer exists. "Special" has no packs. */
const packed: CatalogProduct = {
  ...katli,
  packs: [kilo, half, quarter],
  variation_prices: [
    { id: 503, quality_id: 11, pack_id: 3, price: 1250 },
    { id: 501, quality_id: 11, pack_id: 2, price: 650 },
    { id: 502, quality_id: 11, pack_id: 1, price: 330 },
    { id: 504, quality_id: 11, pack_id: 99, price: 1 },
    { quality_id: 11, pack_id: 1, price: 2 },
  ],
};
const catalogueOf = (...products: CatalogProduct[]) => ({ products }) as PosCatalog;
const packNow = (choice: Partial<LabelChoice>, product = packed) =>
  resolveLabelChoice({ product: packed, pack: 'smallest', ...choice }, catalogueOf(product)).pack
    ?.variationId;

test('a product opens with its smallest pack, and a grade without packs with loose goods', () => {
  const item = resolveLabelChoice({ product: packed, pack: 'smallest' }, null);
  expect(item.packs.map(({ label }) => label)).toEqual(['250g', '500g', '1kg']);
  expect(labelItemTitle(item)).toBe('Kaju Katli · Regular · 250g');
  const loose = resolveLabelChoice({ product: packed, gradeId: String(special.id), pack: 'smallest' }, null);
  expect(labelItemTitle(loose)).toBe('Kaju Katli · Special · loose');
});

test.each<[string, Partial<LabelChoice>, CatalogProduct, number | undefined]>([
  ['keeps the pack', { pack: { variationId: 501, grams: 500 } }, packed, 501],
  ['keeps loose goods loose', { pack: 'loose' }, packed, undefined],
  [
    'keeps the weight where the pack has a new number',
    { pack: { variationId: 501, grams: 500 } },
    {
      ...packed,
      variation_prices: [
        ...packed.variation_prices.slice(2),
        { id: 601, quality_id: 11, pack_id: 2, price: 650 },
      ],
    },
    601,
  ],
  [
    'falls back to the smallest pack',
    { pack: { variationId: 503, grams: 1000 } },
    { ...packed, variation_prices: packed.variation_prices.slice(1) },
    502,
  ],
  ['takes the first grade for one that has gone', { gradeId: 99 }, packed, 502],
])('a fresh catalogue %s', (_, choice, product, expected) => {
  expect(packNow(choice, product)).toBe(expected);
});

test('a pack of pieces also shows its weight', () => {
  const six = { pack_id: 8, label: 'Box of 6', weight_grams: 6000 };
  const boxed = {
    ...modak,
    packs: [six],
    variation_prices: [{ id: 9, quality_id: 21, pack_id: 8, price: 200 }],
  };
  expect(resolveLabelChoice({ product: boxed, pack: 'smallest' }, null).packs[0]?.label).toBe(
    'Box of 6 · 300gm',
  );
});

test.each([
  ['a pack', '000011000501', 501],
  ['loose goods', '000011000000', undefined],
])('scanning one of our labels for %s selects what it was printed for', (_, code, expected) => {
  const scanned = resolveCodeLocally(code, [packed])!;
  const item = resolveLabelChoice(labelChoiceOfScan(scanned), catalogueOf(packed));
  expect(item.grade).toBe(regular);
  expect(item.pack?.variationId).toBe(expected);
});
