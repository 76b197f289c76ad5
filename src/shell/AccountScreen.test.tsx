import { act, render, screen, waitFor } from '@testing-library/react-native';
import { answerAlert, currentAlert } from '../../tests/currentAlert';
import { katli } from '../../tests/examples';
import { press, type } from '../../tests/fingers';
import { outbox } from '../foundation/offline/outbox';
import { isLoggedIn, loginWithPin } from '../foundation/session/session';
import { createOrderLine } from '../inbox/chatOrder/chatOrder';
import { shareOrder } from '../inbox/chatOrder/chatOrderActions';
import { changeOrderDraft, getOrderDraft, storeReadLines } from '../inbox/chatOrder/orderDraft';
import { emptyChat } from '../inbox/chats/chatList';
import { keyValue } from '../platform/keyValue';
import { AccountScreen } from './AccountScreen';

const MOBILE = '9820010003';
const FIRST = 'Enter New 4-Digit PIN';
const SECOND = 'Confirm 4-Digit PIN';
const onNavigate = jest.fn();
const onLogoutSuccess = jest.fn();

async function open(mobile = MOBILE): Promise<void> {
  await loginWithPin(MOBILE, '2468');
  await keyValue.set('kvr_last_staff_mobile', mobile);
  await render(
    <AccountScreen
      onNavigate={onNavigate}
      onBack={() => {}}
      onLogoutSuccess={onLogoutSuccess}
      permissions={{}}
      role="salesman"
      nav={undefined}
    />,
  );
  await screen.findByText('Suresh Patil');
}

async function enterPin(first: string, second: string): Promise<void> {
  await press(/^4-Digit Security MPIN/);
  await type(FIRST, first);
  await type(SECOND, second);
}

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a new PIN works from the next sign-in on, and the dialog opens empty again', async () => {
  await open();
  await enterPin('13-5 79', '135');
  expect(screen.getByLabelText(FIRST)).toHaveDisplayValue('1357');
  expect(screen.getByRole('button', { name: 'Save MPIN' })).toBeDisabled();
  await type(SECOND, '1357');
  await press('Save MPIN');
  await screen.findByText('4-digit PIN updated successfully!');
  await waitFor(() => expect(screen.queryByText('Set 4-Digit MPIN')).toBeNull());
  expect(await loginWithPin(MOBILE, '1357')).toMatchObject({ success: true });
  await press(/^4-Digit Security MPIN/);
  expect(screen.getByLabelText(FIRST)).toHaveDisplayValue('');
});

test.each([
  ['two different PINs', MOBILE, '1358', 'PINs do not match. Please re-enter.', 0],
  ['no known number', '', '1357', 'Staff mobile not found. Please log in with OTP first.', 0],
  ["somebody else's number", '9820010001', '1357', 'You can only change your own PIN.', 1],
])('%s: the PIN stays as it is', async (_, mobile, second, reason, requests) => {
  await open(mobile);
  await enterPin('1357', second);
  await press('Save MPIN');
  await screen.findByText(reason);
  expect(office.requests.filter((name) => name === 'kq_set_staff_pin')).toHaveLength(requests);
});

test('the menu opens pages and can be searched', async () => {
  await open();
  await type('Filter menu…', 'kharcha');
  await press(/^Expenses/);
  expect(onNavigate).toHaveBeenCalledWith('expenses');
  await type('Filter menu…', 'zzz');
  expect(screen.getByText('No menu options found')).toBeOnTheScreen();
});

test('signing out asks first', async () => {
  await open();
  await press(/Logout/);
  await waitFor(() => expect(currentAlert().title).toBe('Sign Out'));
  answerAlert('Cancel');
  expect(await isLoggedIn()).toBe(true);
  await act(async () => answerAlert('Log Out'));
  await waitFor(() => expect(onLogoutSuccess).toHaveBeenCalledTimes(1));
  expect(await isLoggedIn()).toBe(false);
});

test('signing out sends what is queued, and says what could not be sent', async () => {
  const job = { kind: 'action', record: null, label: '', page: 'labels' } as const;
  await outbox.enqueue({ ...job, id: 'sent', action: 'kq_staff_heartbeat' });
  await outbox.enqueue({ ...job, id: 'refused', action: 'kq_log_disconnect' });
  office.faults.add({ kind: 'refuse', error: 'No', on: 'kq_log_disconnect' });
  await outbox.enqueue({ ...job, id: 'own', action: 'kq_log_disconnect', onlyForAsker: true });
  await open();
  await press(/Logout/);
  await waitFor(() =>
    expect(currentAlert().message).toMatch(
      /everything yet: 1 change\..*\n\n1 change of your own will go out only/,
    ),
  );
  expect(office.requests).toContain('kq_staff_heartbeat');
  for (const id of ['refused', 'own']) await outbox.discard(id);
});

test('signing out warns of an order from a chat only if staff have changed it since it was read or shared', async () => {
  await open();
  const chat = emptyChat('919822039595');
  const lines = [createOrderLine(katli)];
  async function isWarned(): Promise<boolean> {
    await press(/Logout/);
    await waitFor(() => expect(currentAlert().visible).toBe(true));
    const { message } = currentAlert();
    answerAlert('Cancel');
    return message.includes('1 unsaved draft');
  }
  storeReadLines(chat, lines);
  expect(await isWarned()).toBe(false);
  changeOrderDraft(chat, { address: '12 MG Road' });
  expect(await isWarned()).toBe(true);
  await shareOrder(chat, lines, getOrderDraft(chat));
  expect(await isWarned()).toBe(false);
});
