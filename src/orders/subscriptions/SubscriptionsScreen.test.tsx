import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { netStatus } from '../../foundation/requests/netStatus';
import { dayInIndia, shiftDay, weekdayLabel } from '../../foundation/texts/time';
import { keepToken } from '../../foundation/session/token';
import { SubscriptionsScreen } from './SubscriptionsScreen';

const onNavigate = jest.fn();
const open = () =>
  render(
    <>
      <SubscriptionsScreen active onBack={jest.fn()} onNavigate={onNavigate} />
      <GlobalCustomAlertHost />
    </>,
  );
const button = (name: string | RegExp) => screen.getByRole('button', { name });

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  netStatus.markOnline();
});

test('a failed first load is not taken for a day without deliveries, and a saved copy is labelled as such', async () => {
  office.faults.add({ on: '/subscriptions', kind: 'status', status: 500 });
  const { unmount } = await open();
  await screen.findByText('Server error (500)');
  expect(screen.queryByText('No subscription deliveries today.')).toBeNull();
  office.faults.clear();
  await fireEvent.press(button(/Retry/));
  await screen.findByText('#7194 Farida Shaikh');
  expect(screen.getByText(/1 order not packed yet/)).toBeVisible();
  await fireEvent.press(button('Open order #7194'));
  expect(onNavigate).toHaveBeenCalledWith('orders');
  await unmount();

  office.faults.add({ kind: 'drop' });
  await open();
  await screen.findByText('Offline — showing saved copy');
  expect(screen.getByText('#7194 Farida Shaikh')).toBeVisible();
});

test('once a delivery day has come, "Tomorrow" shows the day after it', async () => {
  for (const row of office.shop.subscriptions) row.next_delivery_date = dayInIndia();
  await open();
  await fireEvent.press(await screen.findByRole('button', { name: /^Tomorrow \(/ }));
  const tomorrow = weekdayLabel(new Date(shiftDay(dayInIndia(), 1)));
  expect(screen.getByText(`Keep Ready For ${tomorrow}`)).toBeVisible();
});

test('pausing a plan pauses all its rows, and only its own card is busy meanwhile', async () => {
  await open();
  await fireEvent.press(await screen.findByRole('button', { name: /^Plans \(/ }));
  const answer = office.faults.hold('/group/update', 2);
  await fireEvent.press(button('Pause Usha Menon, Daily'));
  await fireEvent.press(button('Pause Hotel Annapurna, Daily'));
  for (const name of ['Pause Usha Menon, Daily', 'Pause Hotel Annapurna, Daily'])
    expect(button(name)).toBeBusy();
  expect(button('Pause प्रिया देशपांडे, Daily')).toBeEnabled();
  answer();
  await waitFor(() => expect(screen.queryByLabelText('Pause Usha Menon, Daily')).toBeNull());
  // Today's order was made before the pause and is still delivered.
  expect(screen.getByText(/^Today’s #7187 still goes out/)).toBeVisible();
  const paused = office.shop.subscriptions.filter((row) => row.customer_name === 'Usha Menon');
  expect(paused.map(({ status }) => status)).toEqual(['paused', 'paused']);

  office.faults.add({ on: '/group/update', kind: 'refuse', error: 'The customer has cancelled this plan.' });
  await fireEvent.press(button('Pause प्रिया देशपांडे, Daily'));
  await screen.findByText('The customer has cancelled this plan.');
  expect(button('Pause प्रिया देशपांडे, Daily')).toBeEnabled();
});
