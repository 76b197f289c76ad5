import { almonds, cashews, line } from '../../../tests/purchases';
import type { LinePack } from '../purchaseRecords';
import { searchPurchasableItems } from '../search/itemSearch';
import {
  type ItemEntry,
  itemEntryFigures,
  itemEntryInPack,
  lineFromItemEntry,
  packOffersFor,
  startItemEntry,
  switchRateUnit,
} from './itemEntry';

const california = { product: almonds, grade: almonds.grades[0]! };
const mamra = { product: almonds, grade: almonds.grades[1]! };
const carton = { unit: 'Carton', factor: 60 };
const tin = { unit: 'Tin', factor: 10 };
const shown = (entry: ItemEntry): [string, string] => [
  itemEntryFigures(entry).qty,
  itemEntryFigures(entry).rate,
];

describe('an item that is being added', () => {
  const fresh = startItemEntry(california, null, false);

  test('starts with its last cost, converted to the chosen pack', () => {
    expect(shown(fresh)).toEqual(['', '612.5']);
    expect(shown(startItemEntry(mamra, null, false))).toEqual(['', '']);
    const packed = itemEntryInPack(fresh, carton);
    expect(shown(packed)).toEqual(['1', '36750']);
    expect(shown(switchRateUnit(packed))).toEqual(['1', '612.5']);
    expect(shown(itemEntryInPack(packed, null))).toEqual(['1', '612.5']);
  });

  test('keeps typed figures when another pack is chosen', () => {
    const typed = { ...fresh, qty: '2', rate: '6000' };
    expect(shown(itemEntryInPack(typed, carton))).toEqual(['2', '6000']);
    expect(shown(switchRateUnit(itemEntryInPack(typed, carton)))).toEqual(['2', '6000']);
  });
});

describe('an item that replaces a line', () => {
  const pack: LinePack = { ...carton, ratePer: 'pack' };
  const cartons = { ...line, productId: 185, gradeId: 1253, qty: '2', rate: '6000', gst: '12', pack };

  test('of the same product keeps its cartons, even if the product no longer has them', () => {
    const entry = startItemEntry(mamra, cartons, false);
    expect(packOffersFor(entry, [{ productId: 185, name: 'Tin', factor: 10 }])).toEqual([pack, tin]);
    expect(lineFromItemEntry(entry, false)).toMatchObject({
      key: 'l1',
      gradeId: 1254,
      qty: '2',
      rate: '6000',
      gst: '12',
      pack,
    });
    expect(shown(itemEntryInPack(entry, tin))).toEqual(['12', '1000']);
    expect(shown(itemEntryInPack(itemEntryInPack(entry, tin), carton))).toEqual(['2', '6000']);
  });

  test('of another product keeps quantity and amount, converted to its own unit', () => {
    const entry = startItemEntry({ product: cashews, grade: cashews.grades[0]! }, cartons, false);
    expect(lineFromItemEntry(entry, false)).toMatchObject({ qty: '120', rate: '100', gst: '5', pack: null });
  });

  test('that was not linked keeps the GST of the bill', () => {
    const loose = { ...line, unit: 'gm', qty: '500', rate: '800', gst: '12' };
    expect(lineFromItemEntry(startItemEntry(california, loose, false), false)).toMatchObject({
      qty: '0.5',
      rate: '800',
      gst: '12',
    });
    expect(startItemEntry(california, { ...loose, gst: '0' }, false).gst).toBe('5');
    expect(startItemEntry(california, loose, true).gst).toBe('0');
  });
});

test('a search for ghee lists it before the sweets that are made with it', () => {
  const sweet = {
    ...almonds,
    id: 1,
    name: 'Besan Ladoo',
    grades: [{ ...almonds.grades[0]!, name: 'Desi Ghee' }],
  };
  const ghee = { ...almonds, id: 2, name: 'Desi Ghee', grades: almonds.grades.slice(0, 1) };
  for (const search of ['ghee', 'desi ghee', 'desighee'])
    expect(searchPurchasableItems([sweet, ghee], search).map(({ product }) => product.name)).toEqual([
      'Desi Ghee',
      'Besan Ladoo',
    ]);
});

test.each([
  ['', ['California', 'Mamra', 'W240', 'W320']],
  ['?!', ['California', 'Mamra', 'W240', 'W320']],
  ['08029000', ['California', 'Mamra', 'W240', 'W320']],
  // Two letters have to match exactly, three may be misspelt.
  ['bd', []],
  ['bdm', ['California', 'Mamra']],
  ['almonds badam', ['California', 'Mamra']],
  ['kaju w 320', ['W320', 'W240']],
  ['badam mamra', ['Mamra', 'California']],
])('%s finds %s', (search, grades) => {
  expect(searchPurchasableItems([almonds, cashews], search).map(({ grade }) => grade.name)).toEqual(grades);
});
