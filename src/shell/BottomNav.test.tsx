import { fireEvent, render, screen } from '@testing-library/react-native';
import { BottomNav } from './BottomNav';

test('marks the current tab, counts pending orders and opens the tab that is pressed', async () => {
  const onChange = jest.fn();
  const bar = (pendingOrdersCount: number) => (
    <BottomNav
      active="bills"
      onChange={onChange}
      pendingOrdersCount={pendingOrdersCount}
      permissions={{}}
      role="salesman"
      nav={undefined}
    />
  );
  const { rerender } = await render(bar(0));
  expect(screen.getByRole('tab', { selected: true })).toHaveAccessibleName('Bills');
  expect(screen.queryByText('0')).toBeNull();
  await rerender(bar(100));
  expect(screen.getByText('99+')).toBeVisible();
  await fireEvent.press(screen.getByRole('tab', { name: 'Orders, 100 waiting' }));
  expect(onChange).toHaveBeenCalledWith('orders');
});
