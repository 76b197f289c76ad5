import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react-native';
import { waitForHeldRequest } from '../../../tests/waitForHeldRequest';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { closeInAppAlert } from '../../foundation/alerts/alertStore';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { refundViaCashfree } from './onlinePaymentsClient';
import { OnlinePaymentsScreen } from './OnlinePaymentsScreen';

const open = () =>
  render(
    <>
      <OnlinePaymentsScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
const button = (name: string | RegExp) => screen.getByRole('button', { name });
const buttons = (name: string | RegExp) => screen.getAllByRole('button', { name });
const VIA_GATEWAY = /Refund via Cashfree/;

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  netStatus.markOnline();
  closeInAppAlert();
});

/** The refund request of a demo order. */
const refundOf = (orderId: number) =>
  [...office.shop.orders, ...office.shop.earlierOnline].find(({ id }) => id === orderId)!.refunds[0]!;

const sent = () => office.requests.filter((path) => path.endsWith('/cashfree')).length;

test('after a lost response a refund can only be sent again once its status is known', async () => {
  await open();
  await screen.findByText('Ritu Khandelwal · Order #7182');
  office.faults.add({ on: '/cashfree', kind: 'lose' });
  office.faults.add({ kind: 'drop' });
  await fireEvent.press(buttons(VIA_GATEWAY)[0]!);
  await fireEvent.press(button('Refund ₹1,380'));
  await screen.findByText(/Pata nahi chala/);
  // The refund has been sent, but the phone only has its old copy.
  expect(refundOf(7182).status).toBe('processing');
  await screen.findByText('Offline — showing saved copy');
  expect(screen.getByText('Jawab nahi aaya: status check karein.')).toBeVisible();
  expect(buttons(VIA_GATEWAY)).toHaveLength(1);

  office.faults.clear();
  netStatus.markOnline();
  await fireEvent.press(buttons(/Check Status/)[0]!);
  await waitFor(() => expect(screen.queryByText(/Jawab nahi aaya/)).toBeNull());
  expect(screen.getAllByText('Processing')).toHaveLength(2);
  expect(sent()).toBe(1);
});

test('a refund that is repeated while the first request is running is sent once', async () => {
  const { id } = refundOf(7182);
  const outcomes = await Promise.all([refundViaCashfree(id), refundViaCashfree(id)]);
  expect(outcomes.map(({ status }) => status)).toEqual(['processing', 'processing']);
});

test('two refunds at once each stay busy until the page shows their result', async () => {
  await open();
  await screen.findByText('Ritu Khandelwal · Order #7182');
  const answer = office.faults.hold('/cashfree', 2);
  const reading = office.faults.hold('/online-payments', 2);
  for (const [nth, amount] of ['₹1,380', '₹2,70,000'].entries()) {
    await fireEvent.press(buttons(VIA_GATEWAY)[nth]!);
    await fireEvent.press(button(`Refund ${amount}`));
  }
  for (const one of buttons(VIA_GATEWAY)) expect(one).toBeBusy();
  answer();
  await screen.findByText('Customer ko WhatsApp pe bata diya.');
  await waitFor(() => expect(screen.queryByRole('button', { name: VIA_GATEWAY })).toBeNull());
  reading();
  await waitFor(() => expect(buttons(/Check Status/)).toHaveLength(3));
  await waitFor(() => buttons(/Check Status/).forEach((one) => expect(one).toBeEnabled()));
  expect(sent()).toBe(2);
});

test('a refund sent by hand is recorded with its reference, and a refused one keeps the typed text', async () => {
  await open();
  await screen.findByText('कमला देवी · Order #7095');
  await fireEvent.press(buttons(/Mark Refunded/)[2]!);
  const reference = () => screen.getByLabelText('UTR / Reference of the refund you sent');
  await fireEvent.changeText(reference(), '  ');
  expect(button('Save')).toBeDisabled();
  await fireEvent.changeText(reference(), ' 4120 8834 ');
  office.faults.add({ on: '/mark', kind: 'refuse', error: 'The day is closed.', times: 1 });
  await fireEvent.press(button('Save'));
  await screen.findByText('The day is closed.');
  await act(() => closeInAppAlert());
  await waitFor(() => expect(button('Save')).toBeEnabled());
  expect(reference()).toHaveProp('value', ' 4120 8834 ');
  await fireEvent.press(button('Save'));
  await screen.findByText('Ref 4120 8834 · Meera Desai');
  expect(screen.queryByLabelText('UTR / Reference of the refund you sent')).toBeNull();
});

test('only the last chosen period is shown, and never with the amounts of another one', async () => {
  await open();
  await screen.findByText('Ritu Khandelwal · Order #7182');
  const late = office.faults.hold('/online-payments', 1);
  await fireEvent.press(button('90 Days'));
  await waitForHeldRequest();
  await fireEvent.press(button('7 Days'));
  await waitFor(() => expect(screen.queryByText('Zarina Merchant · Order #7093')).toBeNull());
  late();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(screen.queryByText('Leela Krishnan · Order #7089')).toBeNull();

  office.faults.add({ on: '/online-payments', kind: 'refuse', error: 'Closed for the audit.' });
  await fireEvent.press(button('30 Days'));
  await screen.findByText('Closed for the audit.');
  expect(screen.queryByText(/^₹/)).toBeNull();
});

test('staff who may not settle refunds can still see them', async () => {
  office.shop.staff[1]!.permissions.page_online_payments = 1;
  await keepToken(office.tokenFor(2));
  await open();
  await screen.findByText('Ritu Khandelwal · Order #7182');
  expect(button('Call Ritu Khandelwal')).toBeVisible();
  expect(screen.queryByRole('button', { name: /Refund via|Mark Refunded|Reject|Check Status/ })).toBeNull();
  await fireEvent.press(button(/^Edits/));
  const edit = screen.getByText('Order #7099 · Rekha Nair').parent!.parent!;
  expect(within(edit).getByText('₹1,480')).toBeVisible();
});
