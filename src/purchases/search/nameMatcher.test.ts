import { confidentPick, levenshtein, matchGrade, rankProducts, toks } from './nameMatcher';
import { phonKey } from './phoneticKey';

const named = (...names: string[]) => names.map((name) => ({ name }));

const GOODS = named(
  'Kaju W240',
  'Kaju Katli',
  'Badam (Almond)',
  'Kaju',
  'Pista Salted 250g',
  'Anjeer Premium',
  'Roasted Badam Giri',
  'Akhrot Giri',
);

test.each<[query: string, scores: Record<string, number>]>([
  ['kaju', { Kaju: 100, 'Kaju W240': 96, 'Kaju Katli': 70 }],
  ['almonds', { 'Badam (Almond)': 100, 'Roasted Badam Giri': 72 }],
  ['a1m0nds', { 'Badam (Almond)': 100, 'Roasted Badam Giri': 72 }],
  ['pista 250', { 'Pista Salted 250g': 77 }],
  ['pista 500', { 'Pista Salted 250g': 60 }],
  ['pista', { 'Pista Salted 250g': 68 }],
  ['anjr', { 'Anjeer Premium': 85 }],
  ['giri', { 'Akhrot Giri': 70, 'Roasted Badam Giri': 60 }],
  ['w240', {}],
  ['premium 1 kg', {}],
])('"%s" finds matching products, the best match first', (query, scores) => {
  expect(rankProducts(query, GOODS).map(({ item, score }) => [item.name, score])).toEqual(
    Object.entries(scores),
  );
});

test('products with the same score are sorted by the length of their names', () => {
  const goods = named('Pista Green Salted', 'Pista Salted Roast', 'Pista Salted');
  const found = rankProducts('pista', goods, { min: 0, limit: 2 }).map(({ item }) => item.name);
  expect(found).toEqual(['Pista Salted', 'Pista Green Salted']);
});

test('a name in brackets counts, though less than the product’s own', () => {
  expect(rankProducts('cashew nuts', [{ name: 'Kaju Whole (Cashew)' }])).toMatchObject([{ score: 75 }]);
});

test('the vocabulary of a list is set by its first search', () => {
  const goods = named('Mamra Badam', 'Kaju');
  expect(rankProducts('mamr', goods, { min: 1 })).toHaveLength(1);
  const extra = () => 'mamr';
  expect(rankProducts('mamr', goods, { min: 1, extra })).toHaveLength(2);
  expect(rankProducts('mamr', goods, { min: 1 })).toHaveLength(1);
  // In this list "mamr" is a known word, so it matches only itself.
  expect(rankProducts('mamr', [...goods], { min: 1, extra })[0]?.score).toBe(100);
});

test.each([
  ['Kaju W240 (Cashew) 1kg', ['kaju'], ['240', '1']],
  ['kaju250', [], ['2']],
  ['a1m0nd', ['badam'], []],
  ['Pista Salted 2.5kg', ['pista', 'saltid'], ['2', '5']],
  ['काजू', ['kaju'], []],
  ['x', [], []],
])('splits "%s" into words and numbers', (text, words, nums) =>
  expect(toks(text)).toMatchObject({ words, nums }),
);

test('spellings that sound alike have the same key', () => {
  const alike = {
    badam: ['almonds', 'badaam', 'badam'],
    kajur: ['khajoor', 'dates', 'khajur'],
    ilaici: ['elaichi', 'cardamom'],
    valnut: ['akhrot', 'walnuts'],
    kismi: ['kishmish', 'raisins'],
    cuculati: ['choclate', 'chocolate'],
    sidli: ['seedless'],
  };
  for (const [key, spellings] of Object.entries(alike))
    expect(spellings.map(phonKey)).toEqual(spellings.map(() => key));
});

test('counts the letters in which two words differ', () => {
  expect([levenshtein('akrot', 'akhrot'), levenshtein('abc', ''), levenshtein('kitten', 'sitting')]).toEqual([
    1, 3, 3,
  ]);
});

test.each([
  ['Kaju W240 Jumbo', ['W180', 'W240', 'Regular'], 'W240', true],
  ['kaju w320', ['W180', 'W240', 'Regular'], 'Regular', false],
  ['Badam Mamara', ['Premium Giri', 'Standard', 'Mamra'], 'Mamra', false],
  ['whatever', ['Loose'], 'Loose', false],
  ['whatever', [], undefined, false],
])('"%s" among %j is %s', (text, grades, grade, exact) => {
  const match = matchGrade(text, named(...grades));
  expect([match.grade?.name, match.exact]).toEqual([grade, exact]);
});

test.each([
  [[96, 90], 96],
  [[80, 72], 80],
  [[80, 75], undefined],
  [[97, 96], undefined],
  [[60], undefined],
  [[70], 70],
  [[], undefined],
])('the confident pick among the scores %j is %s', (scores, score) => {
  expect(confidentPick(scores.map((score) => ({ item: score, score })))?.score).toBe(score);
});
