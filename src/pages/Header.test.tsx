import { act, fireEvent, render, screen } from '@testing-library/react-native';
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

/** The initial is hidden from screen readers, because it only stands for a picture. */
const PICTURE = { includeHiddenElements: true };

test('without pending orders there is no bell', async () => {
  await render(<Header />);
  expect(screen.queryByRole('button', { name: /pending orders/ })).toBeNull();
});

test('the avatar shows an S until somebody signs in, then their initial, and opens My Account', async () => {
  office.shop.staff[0]!.name = 'meera';
  const onNavigate = jest.fn();
  await render(<Header onNavigate={onNavigate} />);
  expect(screen.getByText('S', PICTURE)).toBeOnTheScreen();
  await act(() => loginWithPin('9820010001', '2468'));
  await fireEvent.press(await screen.findByText('M', PICTURE));
  expect(onNavigate).toHaveBeenCalledWith('account');
});
