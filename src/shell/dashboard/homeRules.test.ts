import { greetingAt, percentShares, salesComparison } from './homeRules';

test.each([
  [0, 0, null],
  [500, 0, { text: 'First sales today', up: true }],
  [1500, 1000, { text: '+50% vs yesterday', up: true }],
  [0, 1000, { text: '-100% vs yesterday', up: false }],
  [4, 3, { text: '+33% vs yesterday', up: true }],
  [975, 1000, { text: '-2% vs yesterday', up: false }],
  [998, 1000, { text: '+0% vs yesterday', up: true }],
])('compares %d today with %d yesterday', (today, yesterday, expected) => {
  expect(salesComparison(today, yesterday)).toEqual(expected);
});

test('each share is rounded by itself, and without a total all shares are zero', () => {
  expect(percentShares([1, 1, 1])).toEqual([33, 33, 33]);
  expect(percentShares([125, 875, 0])).toEqual([13, 88, 0]);
  expect(percentShares([0, 0])).toEqual([0, 0]);
  expect(percentShares([300, 100, -150])).toEqual([75, 25, 0]);
});

test.each([
  [0, 'Good Morning'],
  [11, 'Good Morning'],
  [12, 'Good Afternoon'],
  [16, 'Good Afternoon'],
  [17, 'Good Evening'],
])('the greeting at %d h', (hour, greeting) => {
  expect(greetingAt(hour)).toBe(greeting);
});
