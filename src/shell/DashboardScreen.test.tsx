import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { settle } from '../../tests/settle';
import { keepToken } from '../foundation/session/token';
import { beforeSignOut } from '../foundation/session/session';
import { fetchDashboard } from './dashboard/dashboard';
import { DashboardScreen } from './DashboardScreen';

const onNavigate = jest.fn();
/** Finds a button by a part of its name, because the name also contains the icon's glyph here. */
const button = (words: string) => screen.queryByRole('button', { name: new RegExp(words) });
const press = (words: string) => fireEvent.press(button(words)!);

beforeEach(async () => {
  beforeSignOut.emit();
  await keepToken(office.tokenFor(1));
});

test('the owner can try again after a failed load, and sees the day’s figures', async () => {
  office.faults.add({ on: '/dashboard/', kind: 'refuse', error: 'Closed for stock-taking', times: 2 });
  office.faults.add({ on: '/whatsapp-engine/ads', kind: 'status', status: 500 });
  await render(
    <DashboardScreen active onNavigate={onNavigate} permissions={{ page_orders: 0 }} role="owner" />,
  );
  await screen.findByText('Closed for stock-taking');

  await press('Try Again');
  await screen.findByText('Sales Today');

  expect(screen.getByText('Ads not connected')).toBeOnTheScreen();
  expect(screen.getByText('View Funnel')).toBeOnTheScreen();
  expect(button('UPI QR')).toBeOnTheScreen();
  expect(button('Orders$')).toBeNull();
  await press('Cash & Bank');
  expect(onNavigate).toHaveBeenCalledWith('cash_bank');
});

test("the month's chart is never shown as the week's", async () => {
  await render(<DashboardScreen active onNavigate={onNavigate} permissions={{}} role="owner" />);
  await screen.findByText(/vs last month$/);
  // The figures on screen come from the phone's copy. Wait until the new ones have been requested, too.
  await settle();
  office.faults.add({ on: '/dashboard/trend', kind: 'status', status: 500, times: 1 });
  await press('Week');
  await screen.findByText('This trend could not be loaded');
  expect(screen.queryByText(/vs last month$/)).toBeNull();

  await press('Try Again');
  await screen.findByText(/vs last week$/);
  await press('^Month$');
  expect(screen.getByText(/vs last month$/)).toBeOnTheScreen();
});

test('figures less than a minute old are not loaded again, and a failed refresh keeps them and says so', async () => {
  await fetchDashboard();
  office.requests.length = 0;
  const { rerender } = await render(
    <DashboardScreen active={false} onNavigate={onNavigate} permissions={{}} role="owner" />,
  );
  await rerender(<DashboardScreen active onNavigate={onNavigate} permissions={{}} role="owner" />);
  await screen.findByText('Sales Today');
  expect(office.requests).not.toContain('/api/v1/dashboard/stats');

  office.faults.add({ on: '/dashboard/stats', kind: 'refuse', error: 'Too many questions' });
  await press('Refresh');
  await screen.findByText('Using cached data · Too many questions · just now');
  office.faults.clear();
  await press('Refresh');
  await waitFor(() => expect(screen.queryByText(/^Using cached data/)).toBeNull());
  expect(screen.getByText('Sales Today')).toBeOnTheScreen();
});
