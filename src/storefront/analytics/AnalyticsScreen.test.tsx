import { render, screen } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { settle } from '../../../tests/settle';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { setInForeground } from '../../platform/appState.web';
import { salesReports } from './analyticsClient';
import { AnalyticsScreen } from './AnalyticsScreen';

const ON = '/api/v1/analytics';

const overview = {
  totalGrossRevenue: 12_345_678.4,
  totalTransactions: 9214,
  blendedAov: 1340,
  pos: { revenue: 9_876_543, bills: 9213, aov: 1072, upi: 7_000_000, cash: 2_000_000 },
  web: { revenue: 2_469_135, orders: 1, aov: 2_469_135 },
};
const answer = (reply: object): void =>
  office.faults.add({ kind: 'text', text: JSON.stringify({ success: true, ...reply }), on: ON });
const draw = () => render(<AnalyticsScreen active onBack={jest.fn()} />);

beforeEach(async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
  salesReports.forget();
});
afterEach(() => jest.restoreAllMocks());

test('figures are grouped in lakhs and crores, and unknown ones are left out', async () => {
  answer({
    overview,
    funnel: { visits: 400, purchase: 1, rates: { overallConversion: 0.3 } },
    channels: [
      { name: 'Google', visits: 3, orders: 1, revenue: 5000, roas: 2.5 },
      { name: 'Direct', visits: 1, orders: 0 },
    ],
    topProducts: [
      { product: 'Kaju Katli', quality: '', posQty: 2.1000000000000001, webQty: 1, totalQty: 3.1 },
    ],
  });
  await draw();
  expect(await screen.findByText('₹1,23,45,678')).toBeVisible();
  for (const text of [
    '9,214 bills & orders',
    '₹1,340',
    'UPI: ₹70,00,000 · Cash: ₹20,00,000',
    '1 orders (₹24,69,135 AOV)',
    '0.3% Overall',
    '2.5x ROAS',
    'No spend data',
    'POS: 2.1 | Web: 1',
    '3.1 sold',
  ])
    expect(screen.getByText(text)).toBeVisible();
  expect(screen.queryByText(/^%/)).toBeNull();
});

test('a failed report does not look like a day without sales', async () => {
  office.faults.add({ kind: 'refuse', error: 'The reports are being counted.', on: ON, times: 1 });
  await draw();
  expect(await screen.findByText('The reports are being counted.')).toBeVisible();
  expect(screen.queryByText(/₹0/)).toBeNull();
  answer({ overview: { totalGrossRevenue: 0 } });
  await press('Retry');
  expect(await screen.findByText('0 bills & orders')).toBeVisible();
});

test('if another range fails to load, the previous figures disappear', async () => {
  answer({ overview });
  await draw();
  await screen.findByText('₹1,23,45,678');
  office.faults.clear();
  office.faults.add({ kind: 'status', status: 500, on: ON });
  await settle(() => press('Refresh'));
  expect(screen.getByText('Failed to load analytics (HTTP 500)')).toBeVisible();
  expect(screen.getByText('₹1,23,45,678')).toBeVisible();
  await press('Yesterday');
  await screen.findByRole('button', { name: 'Retry' });
  expect(screen.queryByText('₹1,23,45,678')).toBeNull();
});

test('a page that stays open overnight shows the new day in the morning', async () => {
  await draw();
  await screen.findByText('Total Revenue');
  const tomorrow = Date.now() + 86_400_000;
  jest.spyOn(Date, 'now').mockImplementation(() => tomorrow);
  answer({ overview });
  setInForeground(false);
  await settle(() => setInForeground(true));
  expect(await screen.findByText('₹1,23,45,678')).toBeVisible();
});
