import { addMeasurements, NOTHING_MEASURED, rowIndexAt, rowOffsets } from './rowOffsets';

type Row = { key: string; guess: number };
const rows: Row[] = ['a', 'b', 'c', 'd', 'e'].map((key) => ({ key, guess: key === 'd' ? 20 : 80 }));
const places = (columns: number, drawn: [string, number][]) =>
  rowOffsets(
    { items: rows, columns, keyOf: ({ key }) => key, heightOf: ({ guess }) => guess },
    addMeasurements(
      NOTHING_MEASURED,
      drawn.map(([key, height]) => ({ key, height, guess: rows.find((row) => row.key === key)!.guess })),
    ),
  );

test.each<[string, number, [string, number][], number[]]>([
  ['by their guess until one is drawn', 1, [], [8, 96, 184, 272, 300, 388]],
  ['as high as the first of their kind', 1, [['a', 100]], [8, 116, 224, 332, 360, 468]],
  [
    'as high as they are themselves, which says nothing of others',
    1,
    [
      ['a', 100],
      ['b', 130],
    ],
    [8, 116, 254, 362, 390, 498],
  ],
  [
    'side by side as high as the highest',
    2,
    [
      ['a', 100],
      ['b', 130],
    ],
    [8, 146, 254, 362],
  ],
])('rows stand %s', (_, columns, drawn, tops) => {
  expect(places(columns, drawn)).toEqual(tops);
});

test.each([
  [-5, 0],
  [8, 0],
  [115, 0],
  [116, 1],
  [9999, 2],
])('at offset %d is row %d', (y, row) => {
  expect(rowIndexAt([8, 116, 224, 332], y)).toBe(row);
});
