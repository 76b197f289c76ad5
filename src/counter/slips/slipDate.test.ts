import { slipDate } from './slipDate';

test.each([
  ['kal', '2026-12-26'],
  ['kal ya parso', '2026-12-27'],
  ['kalakand', ''],
  ['Aaj shaam', '2026-12-25'],
  ['5th Nov', '2027-11-05'],
  ['31 december', '2026-12-31'],
  ['25/12', '2026-12-25'],
  ['3 - 1', '2027-01-03'],
  ['31/2', ''],
  ['0/5', ''],
  ['5/13', ''],
  ['10 baje 5 nov', ''],
  // This year's Diwali is over.
  ['Diwali pe', '2027-10-29'],
  ['', ''],
])('%s', (words, day) => expect(slipDate(words, '2026-12-25')).toBe(day));

test('"Diwali" is the next one in the app\'s settings', () => {
  expect(slipDate('Deepawali', '2026-11-08')).toBe('2026-11-08');
  expect(slipDate('Diwali', '2040-01-01')).toBe('');
});
