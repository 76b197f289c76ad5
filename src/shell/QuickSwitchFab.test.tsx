import { fireEvent, render, screen, within } from '@testing-library/react-native';
import { QuickSwitchFab } from './QuickSwitchFab';

const onNavigate = jest.fn();
const fab = (visible: boolean) => (
  <QuickSwitchFab
    visible={visible}
    currentPage="party"
    onNavigate={onNavigate}
    permissions={{ page_ads: 0 }}
    role="owner"
  />
);

test('lists the pages that the person may open, marks both tiles of the current one, and closes before it navigates', async () => {
  const { rerender } = await render(fab(true));
  await fireEvent.press(screen.getByRole('button', { name: 'Switch page' }));
  expect(screen.queryByText('Ads')).toBeNull();
  const marked = screen.getAllByRole('button', { selected: true });
  expect(marked.map((tile) => within(tile).getByText(/^[A-Z]/).props.children)).toEqual([
    'Parties',
    'Suppliers',
  ]);

  // The open sheet disappears together with the button, and comes back with it.
  await rerender(fab(false));
  expect(screen.queryByText('Switch Page')).toBeNull();
  await rerender(fab(true));
  await fireEvent.press(screen.getByText('Suppliers'));
  expect(onNavigate).toHaveBeenCalledWith('party');
  expect(screen.queryByText('Switch Page')).toBeNull();
});
