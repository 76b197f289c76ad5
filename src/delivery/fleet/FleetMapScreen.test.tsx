import { render, screen, waitFor } from '@testing-library/react-native';
import { report } from '../../../backoffice/fleet.ts';
import { press } from '../../../tests/fingers';
import { settle } from '../../../tests/settle';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { setInForeground } from '../../platform/appState.web';
import { links } from '../../platform/links';
import { FleetMapScreen } from './FleetMapScreen';

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const routes = () => office.requests.filter((path) => path.endsWith('/orders/route')).length;
/** Returning to the app reloads everything. */
const comeBack = () => settle(() => [false, true].forEach(setInForeground));

beforeEach(async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
  report(office.shop, 5, { lat: 18.52, lng: 73.84, speed: 10, accuracy: 45 });
});
afterEach(() => jest.restoreAllMocks());

async function open(): Promise<void> {
  await render(<FleetMapScreen active onBack={() => {}} />);
  await settle();
  await settle();
}

test('shows a rider’s position, orders and status', async () => {
  await open();
  await press('Imran Shaikh, Delivering');
  expect(screen.getByText('1 live · 1 on delivery · 3 partners')).toBeVisible();
  for (const text of [
    'ON DELIVERY',
    '36 km/h',
    '±45 m',
    'ACTIVE DELIVERIES (2)',
    'Vikram Rathore',
    /^\d\.\d km · \d+ min$/,
  ])
    expect(await screen.findByText(text)).toBeTruthy();
  const opened = jest.spyOn(links, 'open').mockResolvedValue();
  await press('Call Partner');
  expect(opened).toHaveBeenCalledWith('tel:9820010005');

  await press('Offline (2)');
  expect(screen.getByText('OFFLINE PARTNERS (2)')).toBeVisible();
  await press('बाळू कांबळे, Last seen');
  expect(screen.getByText('LAST SEEN 2H AGO')).toBeVisible();
  expect(screen.getByText(/^No GPS for 2h ago — /)).toBeVisible();
  await press('Santosh Waghmare, Offline');
  expect(screen.getByText(/^9850011021 · ID #21 · On shift/)).toBeVisible();
  await press('Close partner');
  expect(screen.queryByText('LAST PING')).toBeNull();
});

test('a failed reload keeps orders, riders and routes', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await open();
  await button('Imran Shaikh, Delivering');
  office.faults.add({ kind: 'drop' });
  await comeBack();
  expect(screen.getByText(/^This may be out of date/)).toBeVisible();
  expect(screen.getByRole('button', { name: 'Imran Shaikh, Delivering' })).toBeVisible();
  expect(screen.getByText(/^#7188 #7187 · /)).toBeVisible();
  expect(screen.getByText(/ · (polling|connecting…)$/)).toBeVisible();

  office.faults.clear();
  office.shop.orders
    .filter(({ delivery_boy_id: id }) => id === 5)
    .forEach((order) => (order.status = 'delivered'));
  await press('Refresh fleet');
  expect(await button('Imran Shaikh, Live')).toBeVisible();
  expect(screen.queryByText(/^This may be out of date/)).toBeNull();
});

test('a failed first load does not look like an empty fleet', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  office.faults.add({ on: '/orders/riders', kind: 'refuse', error: 'Closed for stock taking', times: 1 });
  await open();
  expect(await screen.findByText(/Closed for stock taking/)).toBeVisible();
  await press('Retry');
  expect(await button('Imran Shaikh, Delivering')).toBeVisible();
});

test('a route is only requested again after a real change', async () => {
  await open();
  await waitFor(() => expect(routes()).toBe(1));
  const move = (lat: number) => settle(() => report(office.shop, 5, { lat, lng: 73.84 }));
  await move(18.5205);
  await comeBack();
  await move(18.5225);
  await waitFor(() => expect(routes()).toBe(2));
  office.shop.orders.find(({ id }) => id === 7187)!.status = 'delivered';
  await comeBack();
  await waitFor(() => expect(routes()).toBe(3));
  await settle();
  expect(routes()).toBe(3);
});
