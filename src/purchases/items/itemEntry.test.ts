import { almonds, cashews, line } from '../../../tests/purchases';
import type { LinePack } from '../purchaseRecords';
import { foundItems } from '../search/itemSearch';
import {
  boughtIn,
  figuresOf,
  type ItemEntry,
  packsFor,
  purchaseLineOf,
  startEntry,
  withOtherRate,
} from './itemEntry';

const california = { product: almonds, grade: almonds.grades[0]! };
const mamra = { product: almonds, grade: almonds.grades[1]! };
const carton = { unit: 'Carton', factor: 60 };
const tin = { unit: 'Tin', factor: 10 };
const shown = (entry: ItemEntry): [string, string] => [figuresOf(entry).qty, figuresOf(entry).rate];

describe('an item that is being added', () => {
  const fresh = startEntry(california, null, false);

  test('starts with its last cost, converted to the chosen pack', () => {
    expect(shown(fresh)).toEqual(['', '612.5']);
    expect(shown(startEntry(mamra, null, false))).toEqual(['', '']);
    const packed = boughtIn(fresh, carton);
    expect(shown(packed)).toEqual(['1', '36750']);
    expect(shown(withOtherRate(packed))).toEqual(['1', '612.5']);
    expect(shown(boughtIn(packed, null))).toEqual(['1', '612.5']);
  });

  test('keeps typed figures when another pack is chosen', () => {
    const typed = { ...fresh, qty: '2', rate: '6000' };
    expect(shown(boughtIn(typed, carton))).toEqual(['2', '6000']);
    expect(shown(withOtherRate(boughtIn(typed, carton)))).toEqual(['2', '6000']);
  });
});

describe('an item that replaces a line', () => {
  const pack: LinePack = { ...carton, ratePer: 'pack' };
  const cartons = { ...line, productId: 185, gradeId: 1253, qty: '2', rate: '6000', gst: '12', pack };

  test('of the same product keeps its cartons, even if the product no longer has them', () => {
    const entry = startEntry(mamra, cartons, false);
    expect(packsFor(entry, [{ productId: 185, name: 'Tin', factor: 10 }])).toEqual([pack, tin]);
    expect(purchaseLineOf(entry, false)).toMatchObject({
      key: 'l1',
      gradeId: 1254,
      qty: '2',
      rate: '6000',
      gst: '12',
      pack,
    });
    expect(shown(boughtIn(entry, tin))).toEqual(['12', '1000']);
    expect(shown(boughtIn(boughtIn(entry, tin), carton))).toEqual(['2', '6000']);
  });

  test('of another product keeps quantity and amount, converted to its own unit', () => {
    const entry = startEntry({ product: cashews, grade: cashews.grades[0]! }, cartons, false);
    expect(purchaseLineOf(entry, false)).toMatchObject({ qty: '120', rate: '100', gst: '5', pack: null });
  });

  test('that was not linked keeps the GST of the bill', () => {
    const loose = { ...line, unit: 'gm', qty: '500', rate: '800', gst: '12' };
    expect(purchaseLineOf(startEntry(california, loose, false), false)).toMatchObject({
      qty: '0.5',
      rate: '800',
      gst: '12',
    });
    expect(startEntry(california, { ...loose, gst: '0' }, false).gst).toBe('5');
    expect(startEntry(california, loose, true).gst).toBe('0');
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
    expect(foundItems([sweet, ghee], search).map(({ product }) => product.name)).toEqual([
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
  expect(foundItems([almonds, cashews], search).map(({ grade }) => grade.name)).toEqual(grades);
});
