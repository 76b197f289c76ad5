import { loginWithPin } from '../session/session';
import { netStatus } from './netStatus';
import { writeOnce } from './writeOnce';

const signIn = (staffId: number) => {
  const { mobile, pin } = office.shop.staff.find(({ id }) => id === staffId)!;
  return loginWithPin(mobile, pin);
};

/** Tea for the staff, as somebody books it. */
async function buyTea(): Promise<void> {
  netStatus.markOnline();
  await writeOnce('/purchases/expenses/save', { amount: 40, category_id: null, paid_via: 1, note: 'Chai' });
}

test('who presses again after a silence books once, and a colleague who spends the same books too', async () => {
  const before = office.shop.books.expenses.length;
  const booked = () => office.shop.books.expenses.length - before;
  await signIn(1);
  office.faults.add({ on: '/expenses/save', kind: 'lose', times: 1 });
  await expect(buyTea()).rejects.toThrow('Network error');
  await signIn(2);
  await buyTea();
  expect(booked()).toBe(2);
  await signIn(1);
  await buyTea();
  expect(booked()).toBe(2);
});
