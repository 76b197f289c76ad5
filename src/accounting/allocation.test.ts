import { allocateInOrder, allocationSummary, type DueBill } from './allocation';

const bills = (...balances: number[]): DueBill[] =>
  balances.map((balance, index) => ({
    id: index + 1,
    bill_no: `B-${index + 1}`,
    created_at: '2024-12-17 10:00',
    balance,
  }));

test.each([
  [5000, [3000, 1500, 2000], { 1: '3000', 2: '1500', 3: '500' }],
  [1000, [3000, 1500], { 1: '1000' }],
  [0, [3000], {}],
  [-20, [3000], {}],
  [500, [99.995], { 1: '100' }],
  [99.5, [3000], { 1: '99.5' }],
  // 0.8 − 0.7 − 0.1 leaves a floating-point remainder, which must not be allocated.
  [0.8, [0.7, 0.1, 50], { 1: '0.7', 2: '0.1' }],
])('allocates %p over bills of %p', (budget, balances, allocations) => {
  expect(allocateInOrder(bills(...balances), budget)).toEqual(allocations);
});

test.each([
  [{ 1: '3000', 2: '2000' }, 'Allocated ₹5,000 of ₹5,000', false],
  [{ 1: '4000', 2: 'abc', 9: '700' }, 'Allocated ₹4,000 of ₹5,000 · ₹1,000 stays as advance', false],
  [{ 1: '5000.01' }, 'Allocated ₹5,000.01 of ₹5,000', false],
  // A negative amount for one bill does not make room for another bill.
  [{ 1: '6000', 2: '-1000' }, 'Allocated ₹6,000 of ₹5,000 — more than the amount', true],
  [{ 1: '5100' }, 'Allocated ₹5,100 of ₹5,000 — more than the amount', true],
])('summary of the allocations %p', (allocations, text, tooMuch) => {
  expect(allocationSummary(bills(3000, 2000), allocations, 5000)).toEqual({ text, tooMuch });
});
