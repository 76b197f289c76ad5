import { barHeights, barLabels } from './bars';

test('all bars have the same scale, and a day without sales has a low bar', () => {
  expect(barHeights([0, 50, 100], 108)).toEqual([4, 50, 100]);
  expect(barHeights([0, 0], 110)).toEqual([4, 4]);
});

test.each([
  [31, [0, 6, 12, 18, 24, 30]],
  [11, [0, 2, 4, 6, 8, 10]],
  [10, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [14, [0, 3, 6, 9, 12, 13]],
])('which of %d bars have labels', (count, shown) => {
  const days = Array.from({ length: count }, (_, day) => `${day} Dec`);
  expect(barLabels(days, count).filter(Boolean)).toEqual(shown.map(String));
});
