import { act, renderHook } from '@testing-library/react-native';
import { setInForeground } from '../../platform/appState.web';
import { usePolling } from './usePolling';

type Props = { poll: () => void; interval?: number; enabled?: boolean };

const usePoll = ({ poll, interval = 15_000, enabled }: Props): void => usePolling(poll, interval, enabled);
const start = (initialProps: Props) => renderHook(usePoll, { initialProps });
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  jest.useRealTimers();
  setInForeground(true);
});

test('polls only in the foreground, and at once on each return there', async () => {
  setInForeground(false);
  const poll = jest.fn();
  const { unmount } = await start({ poll });
  await pass(60_000);
  expect(poll).toHaveBeenCalledTimes(0);
  await act(() => setInForeground(true));
  await act(() => setInForeground(true));
  expect(poll).toHaveBeenCalledTimes(1);
  await pass(14_000);
  await act(() => setInForeground(false));
  await pass(10_000);
  await act(() => setInForeground(true));
  expect(poll).toHaveBeenCalledTimes(2);
  await pass(14_999);
  expect(poll).toHaveBeenCalledTimes(2);
  await pass(1);
  expect(poll).toHaveBeenCalledTimes(3);
  await unmount();
  await act(() => setInForeground(true));
  await pass(60_000);
  expect(poll).toHaveBeenCalledTimes(3);
});

test('a new poll function is called from the next interval on; a new interval and enabling poll at once', async () => {
  const first = jest.fn();
  const { rerender } = await start({ poll: first });
  await pass(10_000);
  const poll = jest.fn();
  await rerender({ poll });
  expect(poll).toHaveBeenCalledTimes(0);
  await pass(5_000);
  expect([first.mock.calls.length, poll.mock.calls.length]).toEqual([1, 1]);
  await rerender({ poll, interval: 8_000 });
  expect(poll).toHaveBeenCalledTimes(2);
  await pass(8_000);
  expect(poll).toHaveBeenCalledTimes(3);
  await rerender({ poll, interval: 8_000, enabled: false });
  await pass(60_000);
  expect(poll).toHaveBeenCalledTimes(3);
  await rerender({ poll, interval: 8_000, enabled: true });
  expect(poll).toHaveBeenCalledTimes(4);
});
