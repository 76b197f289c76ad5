import { act, renderHook, waitFor } from '@testing-library/react-native';
import { settle } from '../../tests/settle';
import { showInAppAlert, subscribeAlert } from '../foundation/alerts/alertStore';
import { expireSession, loginWithPin, logout } from '../foundation/session/session';
import { setInForeground } from '../platform/appState.web';
import { useStaffSession } from './useStaffSession';

const OWNER = '9820010001';
const SALESMAN = '9820010003';

afterEach(logout);

async function open() {
  const { result } = await renderHook(useStaffSession);
  await waitFor(() => expect(result.current.presence).not.toBe('unknown'));
  await settle();
  return result;
}

/** Puts the app into the background and back. The rights are then loaded again. */
const comeBack = () => act(() => [false, true].forEach(setInForeground));

test('nobody is signed in', async () => {
  expect((await open()).current.presence).toBe('signed out');
});

test('stored rights apply from the first page on and stay if loading fails, and new ones can move the person', async () => {
  await loginWithPin(SALESMAN, '2468');
  office.faults.add({ on: 'kq_get_my_permissions', kind: 'drop', times: 2 });
  const staff = await open();
  expect(staff.current.navigation).toMatchObject({ current: 'pos', rights: { role: 'salesman' } });
  const { rights } = staff.current.navigation;
  await comeBack();
  await settle();
  expect(staff.current.navigation.rights).toBe(rights);

  office.shop.staff[2]!.tabs = ['bills', 'orders'];
  office.shop.staff[2]!.defaultPage = 'orders';
  await comeBack();
  await waitFor(() => expect(staff.current.navigation.current).toBe('orders'));
});

test('a late response for one person does not affect the next one', async () => {
  await loginWithPin(OWNER, '2468');
  const staff = await open();
  expect(staff.current.navigation.current).toBe('dashboard');
  const answer = office.faults.hold('kq_get_my_permissions', 1);
  await comeBack();
  await act(logout);
  expect(staff.current).toMatchObject({ presence: 'signed out', navigation: { rights: null, history: [] } });
  await loginWithPin(SALESMAN, '2468');
  answer();
  await act(() => staff.current.onSignIn());
  await settle();
  expect(staff.current.navigation).toMatchObject({ current: 'pos', rights: { role: 'salesman' } });
});

test.each([
  ['the person themselves goes on', SALESMAN, 'bills', true],
  ['somebody else starts', OWNER, 'dashboard', false],
])('after the sign-in has expired, %s where they belong', async (_who, mobile, page, isAsked) => {
  await loginWithPin(SALESMAN, '2468');
  const staff = await open();
  await act(() => staff.current.dispatch({ type: 'navigate', to: 'bills' }));
  showInAppAlert('Approve the advance?');
  await act(expireSession);
  expect(staff.current.presence).toBe('to return');
  await loginWithPin(mobile, '2468');
  await act(() => staff.current.onSignIn());
  await settle();
  expect(staff.current).toMatchObject({ presence: 'signed in', navigation: { current: page } });
  const alert = jest.fn();
  subscribeAlert(alert)();
  expect(alert).toHaveBeenCalledWith(expect.objectContaining({ visible: isAsked }));
});
