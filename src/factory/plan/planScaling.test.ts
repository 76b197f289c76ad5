import { kg } from '../../../tests/goods';
import { item, line, recipeOf } from '../../../tests/recipes';
import {
  addLine,
  newEntry,
  type PlanEntry,
  planLineOf,
  removeLine,
  scaleByLine,
  scaleByOutput,
  scaleByRuns,
  setLineQty,
  setRework,
  summary,
  toPlanBatches,
  trayNeeds,
} from './planScaling';

const [A, B, C, OLD] = [1, 2, 3, 9];

/** Five kilograms in one run. */
const katli = recipeOf(5, line(A, 2), line(B, 3.5), line(C, 0.02));
const one = newEntry(katli);
const old = (qty: number) => planLineOf(item(OLD, 'Old katli'), 'rework', qty);

const figures = ({ scale, output, lines, rework }: PlanEntry): number[] => [
  scale,
  output,
  ...lines.map(({ qty }) => qty),
  ...rework.map(({ qty }) => qty),
];

const twelve = scaleByOutput(one, 12);
const seven = scaleByLine(twelve, B, 7);
const mixed = setRework(seven, [old(1.5)]);
const fifteen = scaleByOutput(mixed, 15);

test.each<[string, PlanEntry, number[]]>([
  ['one run', one, [1, 5, 2, 3.5, 0.02]],
  ['to 12 kg', twelve, [2.4, 12, 4.8, 8.4, 0.048]],
  ['to 7 kg of one line', seven, [2, 10, 4, 7, 0.04]],
  ['old stock mixed in', mixed, [2, 11.5, 4, 7, 0.04, 1.5]],
  ['to 15 kg with it', fifteen, [2.7, 15, 5.4, 9.45, 0.054, 1.5]],
  ['to three runs with it', scaleByRuns(fifteen, 3), [3, 16.5, 6, 10.5, 0.06, 1.5]],
  ['to less than the old stock', scaleByOutput(mixed, 1), [2, 1, 4, 7, 0.04, 1.5]],
  ['the old stock out again', setRework(scaleByOutput(mixed, 1), []), [2, 0, 4, 7, 0.04]],
  [
    '30 kg a run to 100',
    scaleByOutput(newEntry(recipeOf(30, line(A, 10))), 100),
    [3.3333, 99.999, 33.333333],
  ],
  ['3 kg a run to 10', scaleByOutput(newEntry(recipeOf(3)), 10), [3.3333, 10]],
  [
    'from the recipe again, for a line that was set to nothing',
    scaleByLine(setRework(setLineQty(one, A, 0), [old(1.5)]), A, 3),
    [1.5, 9, 3, 5.25, 0.03, 1.5],
  ],
])('%s', (_name, entry, expected) => expect(figures(entry)).toEqual(expected));

test('invalid quantities change nothing', () => {
  expect([0, -1, Infinity, NaN].map((runs) => scaleByRuns(one, runs))).toEqual([one, one, one, one]);
  const withGhee = addLine(one, item(7, 'Ghee'));
  expect([scaleByLine(withGhee, 7, 2), scaleByLine(one, A, 0), scaleByLine(one, 8, 2)]).toEqual([
    withGhee,
    one,
    one,
  ]);
  expect(addLine(one, item(A, 'Sugar'))).toBe(one);
});

test('rounding errors do not add up over several changes', () => {
  const barfi = newEntry(recipeOf(15, line(A, 7), line(B, 0.9), line(C, 0.0005)));
  const ghee = setLineQty(addLine(barfi, item(7, 'Ghee')), 7, 0.7);
  const changes = [
    (entry: PlanEntry) => scaleByOutput(entry, 7),
    (entry: PlanEntry) => scaleByLine(entry, B, 0.1),
    (entry: PlanEntry) => scaleByRuns(entry, 1 / 3),
    (entry: PlanEntry) => scaleByLine(entry, A, 7),
  ];
  expect(figures(changes.reduce((entry, change) => change(entry), ghee))).toEqual(figures(ghee));
});

test('an entry is custom once a line was changed by hand, until it starts again from the recipe', () => {
  const touched = [setLineQty(one, A, 3), addLine(one, item(7, 'Ghee')), removeLine(one, 8)];
  expect(touched.map(({ is_custom }) => is_custom)).toEqual([true, true, true]);
  expect(scaleByLine(setLineQty(one, A, 0), A, 3).is_custom).toBe(false);
});

test('the weight lost in cooking', () => {
  expect([seven, fifteen].map(summary)).toEqual([
    { inputKg: 11.04, lossKg: 1.04, lossPct: 9.4 },
    { inputKg: 16.404, lossKg: 1.404, lossPct: 8.6 },
  ]);
  const pieces = newEntry(recipeOf(5, { ...line(A, 20), is_weight: false }));
  expect(summary(pieces)).toEqual({ inputKg: 0, lossKg: 0, lossPct: 0 });
});

test('the largest shortage comes first', () => {
  const stock = {
    [A]: { kitchen: 2, godown: 1, shop: 10 },
    [B]: { kitchen: 20, godown: 0, shop: 0 },
  };
  const short = (lane: 'factory' | 'shop') =>
    trayNeeds([fifteen], stock, lane).map(({ quality_id, short }) => [quality_id, short]);
  expect(short('factory')).toEqual([
    [A, 2.4],
    [OLD, 1.5],
    [C, 0.054],
    [B, 0],
  ]);
  expect(short('shop')).toEqual([
    [B, 9.45],
    [OLD, 1.5],
    [C, 0.054],
    [A, 0],
  ]);
  expect(trayNeeds([setRework(seven, [old(1), old(0.5)]), seven], stock, 'shop')).toContainEqual(
    expect.objectContaining({ label: 'Old katli', need: 1.5, have: 0 }),
  );
});

test('the request for a plan lists old stock last, and leaves out quantities of 0', () => {
  const entry = setRework(addLine(seven, item(7, 'Ghee')), [old(1), old(0.5)]);
  expect(toPlanBatches([entry])).toEqual([
    {
      recipe_id: 301,
      output: kg(11.5),
      is_custom: true,
      items: [
        { quality_id: A, qty: kg(4), kind: 'ingredient' },
        { quality_id: B, qty: kg(7), kind: 'ingredient' },
        { quality_id: C, qty: kg(0.04), kind: 'ingredient' },
        { quality_id: OLD, qty: kg(1), kind: 'rework' },
        { quality_id: OLD, qty: kg(0.5), kind: 'rework' },
      ],
    },
  ]);
});
