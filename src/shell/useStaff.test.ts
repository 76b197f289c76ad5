import { act, renderHook, waitFor } from '@testing-library/react-native';
import { endToken, loginWithPin, logout } from '../foundation/session/session';
import { useStaff } from './useStaff';

const OWNER = '9820010001';
const SALESMAN = '9820010003';

afterEach(logout);

async function open() {
  const { result } = await renderHook(useStaff);
  await waitFor(() => expect(result.current.presence).not.toBe('unknown'));
  return result;
}

test('nobody is signed in', async () => {
  expect((await open()).current.presence).toBe('signed out');
});

test('the stored rights count from the first page on and stay when no newer ones can be had', async () => {
  await loginWithPin(SALESMAN, '2468');
  office.faults.add({ on: 'kq_get_my_permissions', kind: 'drop' });
  const staff = await open();
  expect(staff.current.place).toMatchObject({ current: 'pos', rights: { role: 'salesman' } });
  const { rights } = staff.current.place;
  await act(() => staff.current.refresh());
  expect(staff.current.place.rights).toBe(rights);
});

test('new rights move the person at once', async () => {
  await loginWithPin(SALESMAN, '2468');
  const staff = await open();
  office.shop.staff[2]!.tabs = ['bills', 'orders'];
  office.shop.staff[2]!.defaultPage = 'orders';
  await act(() => staff.current.refresh());
  expect(staff.current.place.current).toBe('orders');
});

test('an answer for the last person says nothing about the next one', async () => {
  await loginWithPin(OWNER, '2468');
  const staff = await open();
  expect(staff.current.place.current).toBe('dashboard');
  const answer = office.faults.hold('kq_get_my_permissions');
  const late = staff.current.refresh();
  await act(logout);
  expect(staff.current).toMatchObject({ presence: 'signed out', place: { rights: null, history: [] } });
  await loginWithPin(SALESMAN, '2468');
  await act(() => staff.current.enter());
  answer();
  await act(() => late);
  expect(staff.current.place).toMatchObject({ current: 'pos', rights: { role: 'salesman' } });
});

test.each([
  ['the person themselves goes on', SALESMAN, 'bills'],
  ['somebody else starts', OWNER, 'dashboard'],
])('after a token has ended %s where they belong', async (_who, mobile, page) => {
  await loginWithPin(SALESMAN, '2468');
  const staff = await open();
  await act(() => staff.current.move({ type: 'navigate', to: 'bills' }));
  await act(endToken);
  expect(staff.current.presence).toBe('to return');
  await loginWithPin(mobile, '2468');
  await act(() => staff.current.enter());
  expect(staff.current).toMatchObject({ presence: 'signed in', place: { current: page } });
});
