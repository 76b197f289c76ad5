import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press, type, typeKeys } from '../../tests/fingers';
import { mayReload } from '../foundation/turns/reloadGuard';
import { getUser, logout } from '../foundation/session/session';
import { keyValue } from '../platform/keyValue';
import { type CodeConfirmation, phoneSignIn } from '../platform/phoneSignIn';
import { secureStore } from '../platform/secureStore';
import { LoginScreen } from './LoginScreen';

const REMEMBERED = 'kvr_last_staff_mobile';
const NUMBER = 'Mobile Number';
const PIN = '4-Digit PIN';
const CODE = '6-digit code';
const onSuccess = jest.fn();

const button = (name: string) => screen.getByRole('button', { name });
const shows = (text: string) => screen.findByText(text);
const open = async () => {
  await render(<LoginScreen onSuccess={onSuccess} />);
  await act(async () => {});
};

beforeEach(async () => {
  onSuccess.mockClear();
  await keyValue.remove(REMEMBERED);
});
afterEach(async () => {
  jest.useRealTimers();
  jest.restoreAllMocks();
  await logout();
});

test.each([
  ['9820010003', '9820010003'],
  ['5820010003', ''],
  ['98200', ''],
])('the remembered number %s is shown as "%s"', async (stored, shown) => {
  await keyValue.set(REMEMBERED, stored);
  await open();
  expect(screen.getByLabelText(NUMBER)).toHaveDisplayValue(shown);
});

test('only an Indian mobile number gets a code', async () => {
  await open();
  // A number with one digit too many is not valid.
  for (const text of ['5820010003', '98200100039', '+971 50 123 4567']) {
    await type(NUMBER, text);
    expect(button('Send WhatsApp Code')).toBeDisabled();
  }
  await type(NUMBER, '');
  await typeKeys(NUMBER, '+91 98200 10003');
  expect(screen.getByLabelText(NUMBER)).toHaveDisplayValue('9820010003');
  expect(button('Send WhatsApp Code')).toBeEnabled();
});

test('a code over WhatsApp: for an unknown number, then mistyped, then right', async () => {
  await open();
  await type(NUMBER, '9999999999');
  await press('Send WhatsApp Code');
  await shows('This number is not registered with the shop.');
  await type(NUMBER, '9820010003');
  await press('Send WhatsApp Code');
  await shows('OTP sent to WhatsApp +91 9820010003');
  // The person now switches to WhatsApp. No update may restart the app before they come back.
  expect(mayReload()).toBe(false);
  await type(CODE, '000000');
  await shows('Invalid OTP code. Please try again.');
  expect(screen.getByLabelText(CODE)).toHaveDisplayValue('');
  expect(onSuccess).not.toHaveBeenCalled();
  await type(CODE, '123456');
  await waitFor(() => expect(onSuccess).toHaveBeenCalledTimes(1));
  expect(await getUser()).toMatchObject({ salesman_id: 3 });
  expect(await keyValue.get(REMEMBERED)).toBe('9820010003');
});

test('each code is checked by the service that sent it', async () => {
  const confirm = jest.fn<Promise<string>, [string]>().mockRejectedValue(new Error('Wrong SMS code'));
  const send = jest.spyOn(phoneSignIn, 'sendCode').mockResolvedValue({ confirm } as CodeConfirmation);
  await open();
  await type(NUMBER, '9820010003');
  await fireEvent.press(screen.getByRole('radio', { name: 'Direct SMS' }));
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  await press('Send SMS Code');
  await act(async () => {});
  expect(screen.getByText('SMS OTP sent to +91 9820010003')).toBeVisible();
  await type(CODE, '111111');
  expect(screen.getByText('Wrong SMS code')).toBeVisible();
  await type(CODE, '222222');
  expect(confirm.mock.calls).toEqual([['111111'], ['222222']]);

  for (let second = 0; second < 30; second++) {
    expect(screen.queryByText('Resend WhatsApp')).toBeNull();
    await act(() => jest.advanceTimersByTime(1000));
  }
  jest.useRealTimers();
  await press('Resend WhatsApp');
  await shows('OTP sent to WhatsApp +91 9820010003');
  await type(CODE, '000000');
  await shows('Invalid OTP code. Please try again.');

  // The SMS service fails this time, so the back office sends the code and checks it.
  send.mockRejectedValue(new Error('quota'));
  await press('Edit Phone Number');
  await fireEvent.press(screen.getByRole('radio', { name: 'Direct SMS' }));
  await press('Send SMS Code');
  await shows('SMS OTP sent to +91 9820010003');
  await type(CODE, '123456');
  await waitFor(() => expect(onSuccess).toHaveBeenCalledTimes(1));
  expect(confirm).toHaveBeenCalledTimes(2);
});

test('a code belongs to the number that it was requested for, even if another one is typed meanwhile', async () => {
  await open();
  await type(NUMBER, '9820010003');
  const answer = office.faults.hold('kq_send_otp');
  await press('Send WhatsApp Code');
  await type(NUMBER, '9820010001');
  answer();
  await shows('OTP sent to WhatsApp +91 9820010003');
  await type(CODE, '123456');
  await waitFor(() => expect(onSuccess).toHaveBeenCalledTimes(1));
  expect(await getUser()).toMatchObject({ salesman_id: 3 });
});

test('the PIN signs in with its fourth digit if the number is valid', async () => {
  await open();
  await fireEvent.press(screen.getByRole('tab', { name: 'Security PIN' }));
  await type(PIN, '2468');
  await type(NUMBER, '9820010003');
  expect(office.requests).toEqual([]);
  await type(PIN, '1111');
  await shows('Incorrect PIN. Sign in with an OTP to reset it.');
  expect(screen.getByLabelText(PIN)).toHaveDisplayValue('');
  office.faults.add({ kind: 'drop', times: 1 });
  await type(PIN, '2468');
  await shows('Network error. Check your connection.');
  await type(PIN, '2468');
  await waitFor(() => expect(onSuccess).toHaveBeenCalledTimes(1));
});

test('a phone that cannot store the sign-in says so and keeps what was typed', async () => {
  await open();
  await fireEvent.press(screen.getByRole('tab', { name: 'Security PIN' }));
  await type(NUMBER, '9820010003');
  jest.spyOn(secureStore, 'set').mockRejectedValue(new Error('the phone lost its key'));
  await type(PIN, '2468');
  await shows('Login failed. Please check network.');
  expect(screen.getByLabelText(PIN)).toHaveDisplayValue('2468');
  expect(onSuccess).not.toHaveBeenCalled();
});

test('a successful response without a token does not sign in', async () => {
  await open();
  await fireEvent.press(screen.getByRole('tab', { name: 'Security PIN' }));
  await type(NUMBER, '9820010003');
  office.faults.add({ kind: 'text', text: '{"success":true,"data":{"salesman_id":3}}' });
  await type(PIN, '2468');
  await shows('Sign-in failed. Please try again.');
  expect(onSuccess).not.toHaveBeenCalled();
});
