import { advanceRecovery, dailyRateOf, isSalaryDebit, performanceTier, timeWorked } from './salaryRules';

const contract = { monthlySalary: 30_000, dailyRate: null };

test.each([
  [30_000, null, 1000],
  [290, null, 10],
  [0, 0, 1],
  [30_000, 1200, 1200],
])('daily rate for a monthly salary of ₹%i', (monthlySalary, dailyRate, rate) => {
  expect(dailyRateOf({ monthlySalary, dailyRate })).toBe(rate);
});

test.each([
  [47, '1 mo 17 d'],
  [30, '1 mo'],
  [12.5, '12.5 d'],
  [0, '0 d'],
])('%d days worked', (workedDays, text) => {
  expect(timeWorked({ workedDays, monthsCompleted: null, monthProgress: null })).toBe(text);
});

test.each([
  ['nothing owed', 0, 10_000, null],
  ['half of it worked off', -4500, 10_000, { days: 5, percent: 55 }],
  ['nearly all, but not all', -10, 10_000, { days: 1, percent: 99 }],
  ['owed without any advance', -500, 0, { days: 1, percent: 0 }],
])('recovery of an overdrawn account: %s', (_name, balance, advanceTaken, recovery) => {
  expect(advanceRecovery({ ...contract, balance, advanceTaken })).toEqual(recovery);
});

test.each([
  [97, -1, 'Gold'],
  [95, 0, 'Diamond'],
  [89.9, 0, 'Silver'],
  [79, 0, 'Bronze'],
])('a score of %d with a balance of %d', (score, balance, tier) => {
  expect(performanceTier({ score, balance }).text).toContain(tier);
});

test('only positive advances and payments count as debits', () => {
  const entries = [
    { type: 'advance', amount: 500 },
    { type: 'advance', amount: -500 },
    { type: 'salary', amount: 500 },
  ];
  expect(entries.map(isSalaryDebit)).toEqual([true, false, false]);
});
