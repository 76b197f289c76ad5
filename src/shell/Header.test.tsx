import { fireEvent, render, screen } from '@testing-library/react-native';
import { loginWithPin, logout } from '../foundation/session/session';
import { Header } from './Header';

afterEach(logout);

test.each([
  [1, '1'],
  [99, '99'],
  [100, '99+'],
])('%s pending orders show as %s and lead to the orders', async (pendingOrdersCount, badge) => {
  const onNavigate = jest.fn();
  await render(<Header onNavigate={onNavigate} pendingOrdersCount={pendingOrdersCount} />);
  expect(screen.getByText(badge)).toBeVisible();
  await fireEvent.press(screen.getByRole('button', { name: `${pendingOrdersCount} pending orders` }));
  expect(onNavigate).toHaveBeenCalledWith('orders');
});

test('without pending orders there is no bell, and the avatar is S until somebody is known', async () => {
  await render(<Header />);
  expect(screen.queryByRole('button', { name: /pending orders/ })).toBeNull();
  expect(screen.getByText('S')).toBeVisible();
});

test('the avatar carries the initial in capitals and leads to My Account', async () => {
  office.shop.staff[2]!.name = 'suresh';
  await loginWithPin('9820010003', '2468');
  const onNavigate = jest.fn();
  await render(<Header onNavigate={onNavigate} />);
  await fireEvent.press(await screen.findByText('S'));
  expect(onNavigate).toHaveBeenCalledWith('account');
});
