import { act, fireEvent, render, screen, within } from '@testing-library/react-native';
import { Alert, type AlertButton, Text } from 'react-native';
import { haptics } from '../../platform/haptics';
import { Modal } from '../kit/Modal';
import { guessAlertType, installGlobalAlertInterceptor, showInAppToast } from './alertStore';
import { FloatingToast } from './FloatingToast';
import { GlobalCustomAlertHost } from './GlobalCustomAlertHost';

const DELETE_BUTTONS: AlertButton[] = [
  { text: 'Cancel', style: 'cancel' },
  { text: 'Delete', style: 'destructive' },
];

/** The types guessed for `Alert.alert`, which has none. */
test.each([
  ['Not Deleted', '', [], 'danger'],
  ['Transfer', '', DELETE_BUTTONS, 'danger'],
  ['Not Saved', 'Save failed', [], 'danger'],
  // No success, although the title contains "saved".
  ['Not Saved', 'The shop is closed', [], 'danger'],
  ['Return not saved', '', [], 'danger'],
  ['Notes saved', '', [], 'success'],
  ['Transfer Complete', '', [], 'success'],
  ['Validation', '', [], 'warning'],
  ['Camera Permission Required', '', [], 'warning'],
  ['Not Required', '', [], 'warning'],
  ['Allocation', 'Allocated more than the amount received.', [], 'info'],
  ['Print', 'Receipt queued successfully.', [], 'info'],
] as const)('%s / %s', (title, message, buttons, type) => {
  expect(guessAlertType(title, message, [...buttons])).toBe(type);
});

const pressBack = () =>
  fireEvent(screen.container.queryAll(({ type }) => type === 'Modal')[0]!, 'requestClose');

beforeAll(installGlobalAlertInterceptor);

test('an alert raised before the host is mounted is shown later, and any button closes it', async () => {
  Alert.alert('Bill 12', 'Saved on this phone.');
  await render(<GlobalCustomAlertHost />);
  expect(screen.getByText('Saved on this phone.')).toBeVisible();
  await fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  expect(screen.queryByText('Bill 12')).toBeNull();
});

test('the back key closes an alert without deleting anything, and a button can show the next alert', async () => {
  const warningHaptic = jest.spyOn(haptics, 'warning');
  const remove = jest.fn(() => Alert.alert('Deleted bill 12'));
  const askToDelete = () =>
    act(() =>
      Alert.alert('Delete bill 12?', '', [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete', onPress: remove },
      ]),
    );
  await render(<GlobalCustomAlertHost />);
  await askToDelete();
  await pressBack();
  expect(screen.queryByText('Delete bill 12?')).toBeNull();
  expect(remove).not.toHaveBeenCalled();

  await askToDelete();
  await fireEvent.press(screen.getByRole('button', { name: 'Delete' }));
  expect(remove).toHaveBeenCalledTimes(1);
  expect(screen.queryByText('Delete bill 12?')).toBeNull();
  expect(screen.getByText('Deleted bill 12')).toBeVisible();
  expect(warningHaptic).toHaveBeenCalled();
});

test('a toast is shown for its full time, even if it replaced another one', async () => {
  jest.useFakeTimers();
  await render(<GlobalCustomAlertHost />);
  await act(() => showInAppToast('success', 'First'));
  await act(() => jest.advanceTimersByTime(2000));
  await act(() => showInAppToast('error', 'Second'));
  await act(() => jest.advanceTimersByTime(2799));
  expect(screen.getByText('Second')).toBeVisible();
  await act(() => jest.advanceTimersByTime(1));
  expect(screen.queryByText('Second')).toBeNull();
  jest.useRealTimers();
});

test('a toast of the page is drawn in the topmost sheet, which would cover it otherwise', async () => {
  const page = (sheets: string[]) => (
    <>
      <FloatingToast visible message="Copied" />
      {sheets.map((name) => (
        <Modal key={name}>
          <Text>{name}</Text>
        </Modal>
      ))}
    </>
  );
  const toasts = () => screen.getAllByText('Copied');
  const modal = (index: number) => within(screen.container.queryAll(({ type }) => type === 'Modal')[index]!);

  await render(page([]));
  expect(toasts()).toHaveLength(1);
  await screen.rerender(page(['Cart', 'Rates']));
  expect(toasts()).toHaveLength(1);
  expect(modal(1).getByText('Copied')).toBeVisible();
  await screen.rerender(page(['Cart']));
  expect(toasts()).toHaveLength(1);
  expect(modal(0).getByText('Copied')).toBeVisible();
  await screen.rerender(page([]));
  expect(toasts()).toHaveLength(1);
});
