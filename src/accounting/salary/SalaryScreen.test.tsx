import { render, screen } from '@testing-library/react-native';
import { press, type } from '../../../tests/fingers';
import { settle } from '../../../tests/settle';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { outbox } from '../../foundation/offline/outbox';
import { SyncSheet } from '../../foundation/offline/SyncSheet';
import { netStatus } from '../../foundation/requests/netStatus';
import { loginWithPin, logout } from '../../foundation/session/session';
import { SalaryScreen } from './SalaryScreen';

const OWNER = 1;
const PACKER = 4;
const RIDER = 5;

const cashPaid = () => office.shop.advances.filter(({ status }) => status === 'approved').length;

async function open(staffId: number) {
  const { mobile, pin } = office.shop.staff.find(({ id }) => id === staffId)!;
  await loginWithPin(mobile, pin);
  const page = await render(
    <>
      <SalaryScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
  await settle();
  return page;
}

async function ask(amount: string): Promise<void> {
  await press('Advances');
  await press('Request an advance');
  await type('AMOUNT (₹) *', amount);
  await press('Submit Advance Request');
}

beforeEach(() => logout());

test('an advance requested offline stays private to the requester, and is approved only once', async () => {
  const packers = await open(PACKER);
  expect(await screen.findByText('Kavita Joshi')).toBeVisible();
  expect(screen.queryByRole('button', { name: /Owner HRM/ })).toBeNull();
  office.faults.add({ kind: 'drop' });
  await ask('0');
  expect(await screen.findByText('Please enter a valid advance amount.')).toBeVisible();
  await press('OK');
  // Could mean 20 or 2000.
  await type('AMOUNT (₹) *', '20 00');
  await press('Submit Advance Request');
  expect(await screen.findByText('“20 00” is not an amount.')).toBeVisible();
  await press('OK');
  await type('AMOUNT (₹) *', '2 500.5');
  await press('Submit Advance Request');
  expect(await screen.findByText(/request saved on the phone/)).toBeVisible();
  await packers.unmount();
  await logout();

  // While another staff member is signed in, the packer's request is not sent, and its amount is hidden.
  office.faults.clear();
  netStatus.markOnline();
  const owners = await open(OWNER);
  await outbox.flush();
  const sheet = await render(
    <SyncSheet visible online busy={false} onClose={jest.fn()} onSync={jest.fn()} />,
  );
  expect(await screen.findByText('Waits for a colleague to sign in')).toBeVisible();
  expect(screen.queryByText(/2501/)).toBeNull();
  await sheet.unmount();
  await owners.unmount();
  await logout();

  const again = await open(PACKER);
  await settle(() => outbox.flush());
  await press('Advances');
  expect(await screen.findByText('₹2,500.5')).toBeVisible();
  await again.unmount();
  await logout();

  await open(OWNER);
  const before = cashPaid();
  await press(/^Owner HRM \(2\)/);
  await press('Approve Kavita Joshi');
  office.faults.add({ on: 'kq_approve', kind: 'lose', times: 1 });
  await press('Approve');
  // The approval counted although its response was lost, so the message must not say that it failed.
  expect(await screen.findByText(/may have gone through/)).toBeVisible();
  await press('OK');
  await settle();
  expect(screen.queryByRole('button', { name: 'Approve Kavita Joshi' })).toBeNull();
  expect(cashPaid()).toBe(before + 1);
});

test('wages cached for one staff member are not shown to another one offline', async () => {
  const owners = await open(OWNER);
  expect(await screen.findByText('Meera Desai')).toBeVisible();
  await owners.unmount();
  await logout();

  office.faults.add({ on: 'kq_get_staff_account_details', kind: 'drop' });
  await open(RIDER);
  expect(await screen.findByRole('button', { name: 'Retry' })).toBeVisible();
  expect(screen.queryByText('Meera Desai')).toBeNull();
});
