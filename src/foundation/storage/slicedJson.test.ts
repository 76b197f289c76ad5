import { runInSlices } from '../turns/runInSlices';
import { parseInSlices, stringifyInSlices } from './slicedJson';

const rows = Array.from({ length: 900 }, (_, id) => ({
  id,
  name: `काजू "Kaju" \\ },{"id": ${id}`,
  none: undefined,
  items: [{ id: 1 }, { id: 2, packs: [{ id: 3 }] }],
  about: id % 7 ? '' : 'A longer note. '.repeat(20),
}));

const cases: [string, unknown][] = [
  ['a list', rows],
  [
    'lists among other things',
    { at: 5, none: undefined, 'a "b"': null, few: [1, undefined], rows, more: { rows } },
  ],
  [
    'a list with others inside',
    { list: rows.slice(0, 60).map((row) => ({ ...row, rows: rows.slice(0, 80) })) },
  ],
  ['a list with holes', [...rows, undefined, null, 5]],
  ['a text that ends like the beginning of a list', { note: `${'x'.repeat(50_000)}[{`, rows, end: '[{' }],
  ['many records inside one', { list: rows.map(() => ({ id: 0, items: rows.slice(0, 60) })).slice(0, 20) }],
  [
    'thousands of records by their ids',
    {
      stock: Object.fromEntries(
        rows.flatMap(({ id }) => [
          [id, { shop: id }],
          [`old ${id}`, undefined],
        ]),
      ),
      shelves: Object.fromEntries(
        Array.from({ length: 20_000 }, (_, id) => [id, { shop: 5, godown: { a: 1 } }]),
      ),
      lists: Object.fromEntries(rows.map(({ id, items }) => [id, items])),
    },
  ],
  ['a list whose first field contains a comma', rows.map((row) => ({ title: `Kaju, ${row.id}`, ...row }))],
  ['an empty list', []],
  ['no list', 'काजू'],
];

test.each(cases)('%s is written and read as by JSON.stringify and JSON.parse', async (_, data) => {
  const text = (await runInSlices(stringifyInSlices(data))).join('');
  expect(text).toBe(JSON.stringify(data));
  for (const pieces of [[text], text.match(/.{1,7001}/gsu)!])
    expect(await runInSlices(parseInSlices(pieces))).toEqual(JSON.parse(text));
});

test('invalid JSON throws a SyntaxError, also in a long text', async () => {
  const text = JSON.stringify({ rows });
  await expect(runInSlices(parseInSlices([text.slice(0, -1)]))).rejects.toThrow(SyntaxError);
  await expect(runInSlices(parseInSlices([text.replace('"id":700,', '"id":oops,')]))).rejects.toThrow(
    SyntaxError,
  );
  await expect(runInSlices(parseInSlices([`${text}<br>`]))).rejects.toThrow(SyntaxError);
});
