import { render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { keepToken } from '../../foundation/session/token';
import { serverTime } from '../../foundation/texts/time';
import { requestAgeLabel, SupportRequestsStrip } from './SupportRequestsStrip';

const onChanged = jest.fn();
const inShop = (id: number) => office.shop.orders.find((order) => order.id === id)!;

beforeEach(async () => {
  jest.clearAllMocks();
  await keepToken(office.tokenFor(1));
});

test('requests are decided one by one, and the strip disappears with the last one', async () => {
  await render(
    <>
      <SupportRequestsStrip active onChanged={onChanged} />
      <GlobalCustomAlertHost />
    </>,
  );
  expect(await screen.findByText('2 Waiting')).toBeVisible();
  expect(
    screen.getByText('Farida Shaikh · Preparing · ONLINE · Ordered by mistake · 7 min ago'),
  ).toBeVisible();

  await press('Approve Cancel');
  expect(
    await screen.findByText(
      'Cancel order #7194 (₹1,225)? A refund request will be raised if it was paid online.',
    ),
  ).toBeVisible();
  office.faults.add({ on: '/decide', kind: 'refuse', error: 'Somebody was faster.', times: 1 });
  await press('Cancel Order');
  expect(await screen.findByText('Somebody was faster.')).toBeVisible();
  await press('OK');
  expect(onChanged).not.toHaveBeenCalled();

  await press('Approve Cancel');
  await press('Cancel Order');
  expect(await screen.findByText('Order Cancelled')).toBeVisible();
  await press('OK');
  expect(inShop(7194).status).toBe('cancelled');
  expect(onChanged).toHaveBeenCalledTimes(1);

  expect(screen.getByText('1 Waiting')).toBeVisible();
  await press('Mark Resolved');
  await press('Resolved');
  await waitFor(() => expect(screen.queryByText('Customer Requests')).toBeNull());
});

test('once a colleague has cancelled the order, its request can only be marked as resolved', async () => {
  inShop(7194).status = 'cancelled';
  await render(<SupportRequestsStrip active onChanged={onChanged} />);
  expect(await screen.findAllByRole('button', { name: 'Mark Resolved' })).toHaveLength(2);
  expect(screen.queryByRole('button', { name: 'Reject' })).toBeNull();
});

test('a request with most of its fields missing is still shown', async () => {
  const bare = { order_status_now: null, customer_name: null, created_at: null, order_total: '499.50' };
  const data = [{ id: 1, order_id: 7, kind: 'cancel', customer_mobile: 9822011111, ...bare }];
  office.faults.add({ on: 'requests', kind: 'text', text: JSON.stringify({ success: true, data }) });
  await render(<SupportRequestsStrip active onChanged={onChanged} />);
  expect(await screen.findByText('Cancel Request · #7 · ₹500')).toBeVisible();
  expect(screen.getByText('Customer')).toBeVisible();
  await press('Call');
});

test.each([
  [-5, '0 min ago'],
  [59, '59 min ago'],
  [90, '2 h ago'],
  [1439, '24 h ago'],
  [1440, '1 d ago'],
])('%d minutes are "%s"', (minutes, text) => {
  const now = Date.parse('2026-12-25T10:00:00Z');
  expect(requestAgeLabel(serverTime(now - minutes * 60_000), now)).toBe(text);
  expect(requestAgeLabel('soon', now)).toBe('');
});
