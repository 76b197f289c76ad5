import { batchQtyLabel, fmtQty, ingredientLabel, kgLabel, runCount } from './quantityLabels';

test.each<[number, string, boolean, string]>([
  [0.0004, 'Kg', true, '400 mg'],
  [0.0009999, 'Kg', true, '1000 mg'],
  [0.0125, 'Kg', true, '12.5 g'],
  [0.00125, 'Kg', true, '1.3 g'],
  [0.25, 'kgs', true, '250 g'],
  [0.9999, 'Kg', true, '999.9 g'],
  [1.23456, 'Kg', true, '1.235 kg'],
  [3, 'Kgs', true, '3 Kgs'],
  [0.25, 'Kg', false, '0.25 kg'],
  [2, 'pcs', false, '2 pcs'],
  [0, 'Kg', true, '0 kg'],
  [-0.2, 'Kg', true, '-0.2 kg'],
  [-0.0001, 'Kg', true, '0 kg'],
])('%p %s, small %p, is %s', (quantity, unit, small, text) =>
  expect(fmtQty(quantity, unit, small)).toBe(text),
);

test('a batch’s weight, with what each of its runs gives', () => {
  expect([12.5, 0.75, 0, '2', null, 'x', 0.9996].map(kgLabel)).toEqual([
    '12.5 kg',
    '750 g',
    '0 g',
    '2 kg',
    '0 g',
    '0 g',
    '1000 g',
  ]);
  expect([3, 2.9995, 2.0004, 2.5, 2.002, 1, '4', 'x'].map(runCount)).toEqual([3, 3, 2, 0, 0, 0, 4, 0]);
  expect([batchQtyLabel(15, 3), batchQtyLabel(10, 3), batchQtyLabel(0.6, 2), batchQtyLabel(1.5, 1)]).toEqual([
    '15 kg · 3 batch (5 kg har batch)',
    '10 kg · 3 batch (3.33 kg har batch)',
    '600 g · 2 batch (300 g har batch)',
    '1.5 kg',
  ]);
});

test('a pinch of saffron is no 0 g', () =>
  expect([0.0004, 0.0024, 0.25, 1.236, 0].map(ingredientLabel)).toEqual([
    '400 mg',
    '2.4 g',
    '250 g',
    '1.24 kg',
    '0 g',
  ]));
