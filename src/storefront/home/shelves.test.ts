import { buildShelfOrder, type HomeShelf, parseIds, parseShelves } from './shelves';

const pick = (shelves: HomeShelf[], ...keys: string[]): HomeShelf[] =>
  keys.map((key) => ({ ...shelves.find((shelf) => shelf.key === key)!, on: true }));

test('shelves that staff cannot move keep their positions', () => {
  const usual = parseShelves();
  expect(usual.map(({ label }) => label)).toEqual([
    'Trending',
    'New Launches',
    'New Offers',
    'Recently Viewed',
  ]);
  expect(buildShelfOrder('', pick(usual, 'new_offers', 'trending', 'new_launches'))).toBe(
    'buy_again,new_offers,trending,new_launches',
  );
  const between = 'trending, festive ,,new_offers,buy_again';
  expect(buildShelfOrder(between, parseShelves(between))).toBe('trending,festive,new_offers,buy_again');
  expect(buildShelfOrder(between, [])).toBe('festive,buy_again');
  expect(parseShelves('buy_again').some(({ on }) => on)).toBe(false);
  expect(buildShelfOrder('buy_again', pick(usual, 'trending'))).toBe('buy_again,trending');
});

test.each([
  ['[3, "5", 0, "many"]', [3, 5]],
  ['{"0": 3}', []],
  ['3, 5', []],
  [undefined, []],
])('%s features %j', (stored, ids) => expect(parseIds(stored)).toEqual(ids));
